import type { ApiRequest } from '@common/requests/records';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { switchableAccountsKey } from '@shared/kit/dialogs/switchable-accounts';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import LogTimeWindow from './LogTimeWindow.vue';

const PROJECTS = [
  { id: 1, name: 'Website' },
  { id: 2, name: 'Support' },
];

async function openWindow(fields: Partial<TimerRecord>, drafts: string[] = []) {
  const pinia = createPinia();
  setActivePinia(pinia);
  const timer = {
    ...newTimerRecord({ name: 'Design', time: 3600, uuid: 'a' }, '7', Date.now()),
    ...fields,
  };
  const logs: string[] = [];
  const { desktop, emit } = createTestBridge({
    dbLoadTimers: async () => [timer],
    dbDeleteById: async () => 1,
    keepDraft: async () => true,
    async apiRequest({ method, url }: ApiRequest) {
      const { pathname, host } = new URL(url);
      if (method === 'POST') {
        logs.push(`${host.split('.')[0]}${pathname}`);
        return jsonReply({ STATUS: 'OK', timeLogId: '5' });
      }
      // The Timer window hears that the task ended, and may take its timer away.
      if (method === 'PUT') emit('timer-deleted', '7');
      if (pathname.endsWith('projects.json')) return jsonReply({ projects: PROJECTS });
      return jsonReply({ timelogs: [], tasks: [{ id: 3 }] });
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.setCurrentAccount(accounts.accounts[0], true);
  const page = mount(LogTimeWindow, {
    props: { timer, drafts },
    attachTo: document.body,
    global: { plugins: [pinia], provide: { [switchableAccountsKey as symbol]: accounts } },
  });
  await flushPromises();
  const press = async (name: string) => {
    await page
      .findAll('button')
      .find((button) => button.text() === name)
      ?.trigger('click');
    await flushPromises();
  };
  return { page, press, logs, accounts, desktop, emit, timer };
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  localStorage.clear();
});
afterEach(() => {
  useAlert().closeAlert();
  vi.restoreAllMocks();
});

it.each<[string, Partial<TimerRecord>, string[], string]>([
  [
    'the timer’s task',
    { taskId: 3, task: 'Review', projectId: 2, project: 'Support' },
    [],
    'tasks/3',
  ],
  [
    'its project, once the task is given up',
    { taskId: 3, task: 'Review', projectId: 2, project: 'Support' },
    ['Change'],
    'projects/2',
  ],
  ['the timer’s own project', { projectId: 2, project: 'Support' }, [], 'projects/2'],
  ['the project that was picked last', {}, [], 'projects/1'],
])('logs on %s', async (_name, fields, presses, target) => {
  localStorage.setItem('a_LPID', '1');
  const { press, logs, desktop } = await openWindow(fields);
  for (const name of [...presses, 'Log time']) await press(name);
  await vi.waitFor(() => expect(desktop.closeLogTimeWindow).toHaveBeenCalled());
  expect(logs).toEqual([`a/${target}/time_entries.json`]);
  expect(desktop.dbDeleteById).toHaveBeenCalledWith('7');
});

it('logs nothing in another account before a project of it is picked', async () => {
  const { page, press, logs, accounts, emit } = await openWindow({ taskId: 3, task: 'Review' });
  accounts.setCurrentAccount(accounts.accounts[1], true);
  await flushPromises();
  // The Select Task window was opened in the account before.
  emit('task-selected', { id: 4, content: 'Audit', accountUuid: 'a' });
  await press('Log time');
  expect(page.text()).toContain('Pick a project to log time.');
  expect(logs).toEqual([]);
});

it('leaves the timer what it counted while the form was open', async () => {
  const { press, desktop, timer } = await openWindow({ projectId: 2, project: 'Support' });
  desktop.dbLoadTimers.mockResolvedValue([{ ...timer, time: 3600 + 12 * 60 }]);
  await press('Log time');
  await vi.waitFor(() => expect(useAlert().alertState.message).toContain('another 12m'));
  expect(desktop.dbDeleteById).not.toHaveBeenCalled();
  // The window that counts the timer lets go of it at 0 alone.
  const told = desktop.broadcastTimerUpdated.mock.calls.map(([{ time }]) => time);
  expect(told).toEqual([0, 12 * 60]);
});

it('has nothing to say about a timer that was deleted while the form was open', async () => {
  const { press, desktop, emit } = await openWindow({ projectId: 2, project: 'Support' });
  desktop.dbLoadTimers.mockResolvedValue([]);
  emit('timer-deleted', '7');
  await press('Log time');
  await vi.waitFor(() => expect(desktop.closeLogTimeWindow).toHaveBeenCalled());
  expect(useAlert().alertState.isVisible).toBe(false);
});

it('is done with the timer before its task ends', async () => {
  const { page, press, desktop } = await openWindow({ taskId: 3, task: 'Review' });
  const completion = page
    .findAll('label')
    .find((label) => label.text() === 'Mark task as complete')
    ?.find('input');
  await completion?.setValue(true);
  await press('Log time');
  await vi.waitFor(() => expect(desktop.closeLogTimeWindow).toHaveBeenCalled());
  const paths = desktop.apiRequest.mock.calls.map(([{ url }]) => new URL(url).pathname);
  expect(paths).toContain('/tasks/3/complete.json');
  expect(useAlert().alertState.isVisible).toBe(false);
});

it('takes the newer time of a timer that is asked for again, but not for one that was entered', async () => {
  const { page, timer } = await openWindow({ projectId: 2, project: 'Support' });
  const duration = () => page.get('[role=spinbutton]').attributes('aria-valuenow');
  await page.setProps({ asked: { ...timer, time: 5400 } });
  expect(duration()).toBe('90');
  await page.get('[role=spinbutton]').trigger('keydown', { key: '2' });
  await page.setProps({ asked: { ...timer, time: 7200 } });
  expect(duration()).toBe('150');
});

it('gives way to another timer at once, or when what was typed is done with', async () => {
  const { page, press, timer, desktop } = await openWindow({ projectId: 2, project: 'Support' });
  const [other, third] = ['8', '9'].map((_id) => ({ ...timer, _id, name: 'Call' }));
  await page.setProps({ asked: other });
  expect(page.emitted('next')).toEqual([[other]]);

  await page.get('textarea').setValue('Typed');
  await page.setProps({ asked: third });
  expect(page.emitted('next')).toHaveLength(1);
  expect(page.text()).toContain('“Call” comes next');
  await press('Log time');
  await vi.waitFor(() => expect(page.emitted('next')?.[1]).toEqual([third]));
  expect(desktop.closeLogTimeWindow).not.toHaveBeenCalled();
});

it('stays until it has told what came of a log, also when another timer waits', async () => {
  const { page, press, timer, desktop } = await openWindow({ projectId: 2, project: 'Support' });
  await page.get('textarea').setValue('Typed');
  await page.setProps({ asked: { ...timer, _id: '8', name: 'Call' } });
  const answers: (() => void)[] = [];
  desktop.apiRequest.mockImplementation(async ({ method }) => {
    if (method === 'POST') await new Promise<void>((resolve) => answers.push(resolve));
    return jsonReply({}, 500);
  });
  await press('Log time');
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  await page.get('button[aria-label="Close"]').trigger('click');
  expect(page.emitted('next')).toBeUndefined();
  answers[0]?.();
  await vi.waitFor(() => expect(useAlert().alertState.title).toBe('Not logged'));
  useAlert().closeAlert();
  await flushPromises();
  await press('Cancel');
  expect(page.emitted('next')).toHaveLength(1);
});

it('goes on with what was typed for its timer when the app ended', async () => {
  const first = await openWindow({ projectId: 2, project: 'Support' });
  await first.page.get('textarea').setValue('Half a page');
  const kept = () => first.desktop.keepDraft.mock.calls.at(-1)?.[1] ?? '[]';
  await vi.waitFor(() => expect(kept()).toContain('Half a page'));
  const drafts = ['{"format":1,"timerId":"8","entered":{}}', ...(JSON.parse(kept()) as string[])];
  first.page.unmount();

  const { page, press, desktop } = await openWindow({ projectId: 2, project: 'Support' }, drafts);
  expect(page.get('textarea').element.value).toBe('Half a page');
  expect(page.text()).toContain('before this time was logged');
  await press('Log time');
  await vi.waitFor(() => expect(desktop.closeLogTimeWindow).toHaveBeenCalled());
  // What belongs to another timer waits for its window.
  expect(desktop.keepDraft).toHaveBeenLastCalledWith('logTime', JSON.stringify([drafts[0]]));
});

it('goes on with what it can use of a kept form, whose time may be on the service', async () => {
  const entered = { description: 'Half a page', date: 5, startMode: null, minutes: 'x' };
  const drafts = ['{', JSON.stringify({ format: 1, timerId: '7', entered })];
  const unconfirmedLog = { minutes: 60, sentAt: Date.now() };
  const { page } = await openWindow({ projectId: 2, unconfirmedLog }, drafts);
  expect(page.get('textarea').element.value).toBe('Half a page');
  expect(page.get('[role=spinbutton]').attributes('aria-valuenow')).toBe('60');
  expect(page.text()).toContain('may have been saved');
});
