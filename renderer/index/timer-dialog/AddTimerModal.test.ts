import type { ApiReply, ApiRequest } from '@common/requests/records';
import { TYPED_INPUT_QUESTION } from '@common/shell/typed-input';
import type { SelectedTask } from '@common/tasks/records';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { useTimerStore } from '@shared/timers/timer-store';
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import AddTimerModal from './AddTimerModal.vue';

const body = new DOMWrapper(document.body);
const unanswered: ApiReply = { ...jsonReply(null, 0), error: 'reset', maybeSaved: true };
const task: SelectedTask = { id: 3, content: 'Review', 'project-id': 2, 'project-name': 'Website' };
const withTask = { taskId: 3, task: 'Review', projectId: 2, project: 'Website', company: 'Acme' };

async function openPage(
  stored: Partial<TimerRecord>[] = [],
  answer: (request: ApiRequest) => ApiReply | Promise<ApiReply> = () => jsonReply({}),
) {
  setActivePinia(createPinia());
  const requests: string[] = [];
  const documents: TimerRecord[] = stored.map((fields, index) =>
    newTimerRecord({ uuid: 'a', ...fields }, `${index + 1}`, 0),
  );
  createTestBridge({
    dbLoadTimers: async () => structuredClone(documents),
    dbEditTimer: async (edit) => {
      Object.assign(documents.find(({ _id }) => _id === edit._id) ?? {}, edit);
      return 1;
    },
    apiRequest: async (request) => {
      requests.push(`${request.method} ${new URL(request.url).pathname}`);
      return answer(request);
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.setCurrentAccount(accountRecord('a'), true);
  const store = useTimerStore();
  await store.loadTimers('a');
  const timer = (id: string) => store.timers.find(({ _id }) => _id === id);
  const open = (id?: string) => {
    const dialog = mount(AddTimerModal, {
      props: { modelValue: true, timer: id ? timer(id) : null },
    });
    const isClosed = () => dialog.emitted('update:modelValue')?.at(-1)?.[0] === false;
    return { dialog, isClosed };
  };
  return { accounts, store, timer, open, requests };
}

const field = (label: string, group = '') => {
  const found = body
    .findAll(`${group && `[aria-label="${group}"]`} label`)
    .find((candidate) => candidate.text() === label);
  return body.find<HTMLInputElement>(`[id="${found?.attributes('for')}"]`);
};
const tick = (text: string) =>
  body
    .findAll('label')
    .find((label) => label.text().startsWith(text))
    ?.find('input')
    .setValue(true);
const press = async (name: string) => {
  await body
    .findAll('button')
    .find((button) => button.text() === name)
    ?.trigger('click');
  await flushPromises();
};

beforeEach(() => vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => {
  useAlert().closeAlert();
  vi.restoreAllMocks();
});

it('adds a timer for a chosen task and starts it', async () => {
  const { store, open } = await openPage();
  const { dialog, isClosed } = open();
  await field('Timer name').setValue('Typed before');
  await press('Select...');
  const [choose] = dialog.emitted('selectTask')?.[0] as [(task: SelectedTask) => void];
  choose({ ...task, accountUuid: 'b' });
  expect(field('Timer name').element.value).toBe('Typed before');
  choose({ ...task, accountUuid: 'a' });
  await field('Hours').setValue('1');
  await tick('Start this timer now');
  await press('Add timer');

  const added = { name: 'Review', time: 3600, taskId: 3, project: 'Website', active: true };
  expect(store.timers).toMatchObject([{ ...added, isSynced: false, uuid: 'a' }]);
  expect(isClosed()).toBe(true);
});

it('takes no entered timer away with one Escape', async () => {
  const { store, open } = await openPage([{ name: 'Design', time: 59 }]);
  const { alertState, handleConfirm } = useAlert();
  const escape = async () => {
    await field('Timer name').trigger('keydown', { key: 'Escape' });
    await flushPromises();
    return alertState.isVisible;
  };
  const edited = open('1');
  // It runs on meanwhile.
  await store.updateTimer('1', { time: 75 });
  expect([await escape(), edited.isClosed()]).toEqual([false, true]);
  edited.dialog.unmount();

  const { isClosed } = open();
  await field('Timer name').setValue('Review');
  expect([await escape(), isClosed()]).toEqual([true, false]);
  handleConfirm();
  await flushPromises();
  expect(isClosed()).toBe(true);
});

it('changes only what was changed', async () => {
  const { store, timer, open } = await openPage([
    { projectId: 2, project: 'Website', time: 3600 },
    { ...withTask, time: 60, taskStatus: 'completed' },
  ]);
  open('1');
  await field('Timer name').setValue('  Renamed ');
  // Logged and cleared in another window, and described elsewhere, while the dialog stands.
  await store.updateTimer('1', { time: 0, description: 'Of the web app' });
  await press('Save changes');
  const kept = { project: 'Website', projectId: 2, time: 0, description: 'Of the web app' };
  expect(timer('1')).toMatchObject({ name: 'Renamed', ...kept });

  document.body.replaceChildren();
  open('2');
  await body.find('[aria-label="Clear task"]').trigger('click');
  await field('Minutes', 'Current time').setValue('90');
  await field('Hours', 'Time estimate').setValue('2');
  await press('Save changes');
  expect(timer('2')).toMatchObject({
    task: '',
    taskId: null,
    taskStatus: null,
    project: '',
    projectId: null,
    company: 'Acme',
    time: 5400,
    estimateMins: 120,
  });
});

it('keeps the task that was chosen for a timer of the service, whatever that says of it', async () => {
  const there = { id: 7, taskId: 3, projectId: 2, running: false, duration: 60 };
  const { accounts, store, timer, open } = await openPage(
    [{ ...withTask, time: 60, isSynced: true, lumivaneTimerId: 7 }],
    () => jsonReply({ timers: [there] }),
  );
  const { dialog } = open('1');
  await press('Review');
  const [choose] = dialog.emitted('selectTask')?.[0] as [(task: SelectedTask) => void];
  choose({ id: 4, content: 'Letter', 'project-id': 5, 'project-name': 'Office' });
  await press('Save changes');
  // As after a restart.
  await store.loadTimers('a');
  await store.loadSyncedTimers(accounts);
  const chosen = { taskId: 4, task: 'Letter', projectId: 5, project: 'Office' };
  expect(timer('1')).toMatchObject({ ...chosen, time: 60, syncStatus: 'synced' });
});

it('lets the time of a running timer run on', async () => {
  vi.useFakeTimers();
  const { store, timer, open } = await openPage([{ name: 'Design', time: 59 }]);
  open('1');
  await store.startTimer('1');
  await vi.advanceTimersByTimeAsync(2000);
  const minutes = field('Minutes', 'Current time').element;
  expect([minutes.disabled, minutes.value, field('Seconds').element.value]).toEqual([
    true,
    '1',
    '1',
  ]);
  await vi.advanceTimersByTimeAsync(900);
  await press('Save changes');
  await vi.advanceTimersByTimeAsync(100);
  expect(timer('1')?.time).toBe(62);
  vi.useRealTimers();
});

it('gives a timer its counterpart on the service, which must not take its time', async () => {
  const created = { id: 77, running: true, duration: 0, lastStartedAt: new Date().toISOString() };
  const { store, accounts, timer, open, requests } = await openPage(
    [{ ...withTask, name: 'Review', time: 3600 }],
    ({ method }) => jsonReply(method === 'POST' ? { timer: created } : { timers: [created] }),
  );
  const { isClosed } = open('1');
  await tick('Sync with Lumivane');
  await press('Save changes');
  expect(requests.filter((request) => request.startsWith('POST'))).toHaveLength(1);
  expect(timer('1')).toMatchObject({ isSynced: true, lumivaneTimerId: 77, active: true });
  expect(isClosed()).toBe(true);

  await store.loadSyncedTimers(accounts);
  expect(store.timers).toHaveLength(1);
  expect(timer('1')?.time).toBeGreaterThanOrEqual(3600);
});

it.each([
  ['got lost', unanswered],
  ['names no timer', jsonReply({}, 201)],
])('finds the counterpart on the service also when the answer %s', async (_, reply) => {
  const created = { id: 77, ...withTask, running: true, duration: 0, lastStartedAt: null };
  const { store, open } = await openPage([{ ...withTask, time: 3600 }], ({ method }) =>
    method === 'POST' ? reply : jsonReply({ timers: [created] }),
  );
  const { isClosed } = open('1');
  await tick('Sync with Lumivane');
  await press('Save changes');
  expect(store.timers).toMatchObject([{ lumivaneTimerId: 77, active: true, time: 3600 }]);
  expect([useAlert().alertState.isVisible, isClosed()]).toEqual([false, true]);
});

it.each([
  [
    jsonReply({ errors: ['A timer already exists'] }, 409),
    'This task already has a timer on Lumivane, and a task can only have one. Your changes are saved on this computer only.',
  ],
  [unanswered, /^Lumivane didn't answer\. The synced timer may have been saved/],
  [jsonReply({}, 500), /^Couldn't create the timer on Lumivane\./],
])('keeps the changes here when the service makes no timer', async (reply, message) => {
  const { timer, open } = await openPage([withTask], () => reply);
  open('1');
  await field('Timer name').setValue('Renamed');
  await tick('Sync with Lumivane');
  await press('Save changes');
  expect(useAlert().alertState.message).toMatch(message);
  const local = { isSynced: false, lumivaneTimerId: null, pendingSync: [], active: false };
  expect(timer('1')).toMatchObject({ name: 'Renamed', ...local });
});

it('takes no typing that it would drop while it saves', async () => {
  let answer = (_reply: ApiReply): void => {};
  const { timer, open } = await openPage(
    [withTask],
    () => new Promise((resolve) => (answer = resolve)),
  );
  const { isClosed } = open('1');
  await tick('Sync with Lumivane');
  const rests = () => body.find<HTMLFormElement>('form').element.inert;
  expect(rests()).toBe(false);
  await press('Save changes');
  expect([rests(), isClosed()]).toEqual([true, false]);
  answer(jsonReply({}, 500));
  await flushPromises();
  useAlert().handleConfirm();
  await flushPromises();
  expect([timer('1')?.isSynced, isClosed()]).toEqual([false, true]);
});

it('stays while the service is asked for the timer, which may refuse it', async () => {
  let answer = (_reply: ApiReply): void => {};
  const { store, open } = await openPage([], () => new Promise((resolve) => (answer = resolve)));
  const { dialog, isClosed } = open();
  await press('Select...');
  const [choose] = dialog.emitted('selectTask')?.[0] as [(task: SelectedTask) => void];
  choose(task);
  await flushPromises();
  await field('Timer name').setValue('Words of my own');
  await tick('Sync with Lumivane');
  await press('Add timer');
  await press('Cancel');
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  expect([isClosed(), body.find('[aria-label="Close"]').exists()]).toEqual([false, false]);
  answer(jsonReply({}, 500));
  await flushPromises();
  useAlert().handleConfirm();
  await flushPromises();
  expect([field('Timer name').element.value, store.timers]).toEqual(['Words of my own', []]);
  await press('Cancel');
  expect(isClosed()).toBe(true);
});

it('keeps what was typed for a timer that is gone, and says so', async () => {
  const { store, open } = await openPage([withTask]);
  const { isClosed } = open('1');
  await field('Description').setValue('Two hours of notes');
  await store.deleteTimer('1', true);
  await press('Save changes');
  expect(useAlert().alertState.message).toMatch(/no longer there/);
  useAlert().handleConfirm();
  await flushPromises();
  expect([isClosed(), field('Description').element.value]).toEqual([false, 'Two hours of notes']);
});

it('refuses a second synced timer for a task', async () => {
  const { timer, open, requests } = await openPage([
    withTask,
    { ...withTask, isSynced: true, lumivaneTimerId: 7 },
  ]);
  const { isClosed } = open('1');
  await tick('Sync with Lumivane');
  await press('Save changes');
  expect(useAlert().alertState.message).toMatch(/^Another timer here is already synced/);
  useAlert().handleConfirm();
  await flushPromises();
  expect([requests, timer('1')?.isSynced, isClosed()]).toEqual([[], false, false]);
});

it('goes with its account, and comes back with what was typed', async () => {
  const { accounts, store, timer, open } = await openPage([{ name: 'Letter', time: 90 }]);
  open('1');
  await field('Description').setValue('Half a sentence');
  for (const [uuid, dialogs] of [
    ['b', 0],
    ['a', 1],
  ] as const) {
    accounts.setCurrentAccount(accountRecord(uuid), true);
    await store.loadTimers(uuid);
    await flushPromises();
    expect(body.findAll('[role=dialog]')).toHaveLength(dialogs);
    // Whoever quits is asked about it all the same.
    const question = new Event(TYPED_INPUT_QUESTION, { cancelable: true });
    expect(window.dispatchEvent(question)).toBe(false);
  }
  // The small window has no room for it.
  for (const isSmall of [true, false]) {
    useSettingsStore().compactMode = isSmall;
    await flushPromises();
    expect(body.findAll('[role=dialog]')).toHaveLength(isSmall ? 0 : 1);
  }
  await press('Save changes');
  expect(timer('1')).toMatchObject({ description: 'Half a sentence', time: 90 });
});
