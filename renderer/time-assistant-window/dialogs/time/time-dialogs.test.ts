import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useAlert } from '@shared/page/useAlert';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { at, loggedHour, NO_ANSWER, sent, service } from '../../drag/testing';
import { rememberLastProjectId } from '../../shared/logging-defaults';
import CreateTimeBlockModal from './CreateTimeBlockModal.vue';
import EditTimelogModal from './EditTimelogModal.vue';
import { timeBlockRange } from './time-block-range';

const UNANSWERED = "Lumivane didn't answer. ";
const toasts = useToasts();

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  localStorage.clear();
  toasts.toasts.value = [];
  service.mockReset().mockImplementation(async () => jsonReply({}));
  createTestBridge({ apiRequest: service });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});

/** What changed something on the service. */
const writes = () => sent().filter(([request]) => !request.startsWith('GET'));

function pressed(name: string): void {
  const button = [...document.querySelectorAll('button')].find(
    ({ textContent }) => textContent?.trim() === name,
  );
  if (!button) throw new Error(`No button "${name}"`);
  button.click();
}

function type(text: string): void {
  const field = document.querySelector('textarea');
  if (!field) throw new Error('No text field');
  field.value = text;
  field.dispatchEvent(new Event('input'));
}

const alertTexts = () =>
  [...document.querySelectorAll('[role="alert"]')].map(({ textContent }) => textContent).join();

it.each([
  ['09:00 AM', '10:30 AM', 90, false],
  ['11:00 PM', '10:00 AM', 660, true],
  ['09:00 AM', '09:00 AM', 0, false],
])('reads a block from %s to %s', (start, end, minutes, nextDay) => {
  const range = timeBlockRange(new Date(at(12)), start, end);
  expect(range && (range.endTs - range.startTs) / 60_000).toBe(minutes);
  expect(range).toMatchObject({ nextDay, sameTime: minutes === 0 });
});

const entry = loggedHour({
  description: 'Draft',
  project: { id: 3, name: 'Website' },
  task: { id: 8, name: 'Design' },
});

function openEdit(more = {}) {
  const dialog = mount(EditTimelogModal, {
    props: {
      modelValue: true,
      entry: { ...entry, ...more },
      'onUpdate:modelValue': (modelValue: boolean) => dialog.setProps({ modelValue }),
    },
    attachTo: document.body,
  });
  return dialog;
}

it('sends only what was changed, and closes', async () => {
  const dialog = openEdit();
  pressed('Save');
  type('Second draft');
  await flushPromises();
  pressed('Save');
  pressed('Save');
  await vi.waitFor(() => expect(dialog.props('modelValue')).toBe(false));
  const changes = { description: 'Second draft' };
  expect(writes()).toEqual([['PATCH time/7.json', { timelog: changes }]]);
  expect(dialog.emitted('saved')).toEqual([[{ id: 7, changes }]]);
});

it('reports what became of a change when the dialog was closed meanwhile', async () => {
  const dialog = openEdit();
  type('Second draft');
  await flushPromises();
  let answer = (_reply: typeof NO_ANSWER): void => {};
  service.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  pressed('Save');
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  pressed('Cancel');
  await flushPromises();
  answer(NO_ANSWER);
  await vi.waitFor(() => expect(toasts.toasts.value[0]?.message).toContain(UNANSWERED));
  expect(dialog.emitted('saved')).toMatchObject([[{ uncertain: true }]]);
});

it('changes nothing when it is closed before it has asked about the task', async () => {
  const { emit } = createTestBridge({ apiRequest: service });
  openEdit();
  emit('task-selected', { id: 9, content: 'Review', 'project-id': 3 });
  const answers: (() => void)[] = [];
  service.mockImplementation(async () => {
    await new Promise<void>((resolve) => answers.push(resolve));
    return jsonReply({ tasks: [{ id: 9 }] });
  });
  await vi.waitFor(() => expect(answers).not.toHaveLength(0));
  pressed('Save');
  pressed('Cancel');
  await flushPromises();
  for (const answer of answers) answer();
  await flushPromises();
  expect(writes()).toEqual([]);
});

it('deletes logged time after asking, also when it is gone already', async () => {
  const dialog = openEdit();
  service.mockResolvedValue(jsonReply({}, 404));
  pressed('Delete time');
  expect(useAlert().alertState.message).toContain('1h on Design at 9:00 AM');
  useAlert().handleConfirm();
  await vi.waitFor(() => expect(dialog.emitted('deleted')).toEqual([[{ id: 7 }]]));
  expect(dialog.props('modelValue')).toBe(false);
});

it('leaves time on an invoice as it is', () => {
  openEdit({ isInvoiced: true });
  const enabled = [...document.querySelectorAll<HTMLButtonElement>('[role="dialog"] button')]
    .filter(({ disabled }) => !disabled)
    .map((button) => button.textContent?.trim() || button.getAttribute('aria-label'));
  expect(enabled).toEqual(['Close', 'Cancel']);
});

const projects = [{ id: 3, name: 'Website' }];

async function openCreate() {
  rememberLastProjectId(3);
  const dialog = mount(CreateTimeBlockModal, {
    props: {
      ...{ modelValue: true, startTs: at(9), endTs: at(10) },
      'onUpdate:modelValue': (modelValue: boolean) => dialog.setProps({ modelValue }),
    },
    attachTo: document.body,
  });
  // Nobody makes one on a project that they don't see.
  await vi.waitFor(() => expect(document.body.textContent).toContain('Website'));
  return dialog;
}

it('makes the calendar of time blocks with the first of them', async () => {
  service.mockImplementation(async ({ method, url }) => {
    const isCalendar = method === 'POST' && url.endsWith('calendars.json');
    return jsonReply(isCalendar ? { calendar: { id: 5 } } : { projects });
  });
  const dialog = await openCreate();
  const draft = { startTs: at(9), projectId: '3', projectName: 'Website' };
  expect(dialog.emitted('change')?.at(-1)).toMatchObject([draft]);
  pressed('Create time block');
  await vi.waitFor(() => expect(dialog.props('modelValue')).toBe(false));
  expect(writes()).toMatchObject([
    ['POST calendars.json', { calendar: { type: 'blocked_time' } }],
    ['POST calendars/5/events.json', { event: { timeblock: { projectId: 3 }, description: '' } }],
  ]);
  expect(dialog.emitted('created')).toHaveLength(1);
});

it.each([
  ['the block itself', 'events.json', 'The time block may have been saved', 1],
  ['its calendar', 'calendars.json', 'There was a problem creating the event', 0],
])('says what is uncertain when %s got no answer', async (_case, path, sentence, reports) => {
  service.mockImplementation(async ({ method, url }) => {
    if (method === 'POST' && url.endsWith(path)) return NO_ANSWER;
    const calendars = path === 'events.json' ? [{ id: 5 }] : [];
    return jsonReply({ calendars, projects });
  });
  const dialog = await openCreate();
  pressed('Create time block');
  await vi.waitFor(() => expect(alertTexts()).toContain(sentence));
  type('Typed on without a look');
  await flushPromises();
  expect(alertTexts()).toContain(sentence);
  expect(dialog.props('modelValue')).toBe(true);
  expect(dialog.emitted('created') ?? []).toHaveLength(reports);
});

it.each([
  ['makes no block', 'was closed', 0, () => pressed('Cancel')],
  [
    'still makes the block',
    'gave way to another account',
    1,
    () => useAccountStore().setCurrentAccount(accountRecord('b'), true),
  ],
])('%s once the dialog %s on the way', async (_what, _when, blocks, leave) => {
  service.mockImplementation(async () => jsonReply({ projects }));
  const dialog = await openCreate();
  const answers: (() => void)[] = [];
  service.mockImplementation(async ({ method }) => {
    if (method === 'GET') await new Promise<void>((resolve) => answers.push(resolve));
    return jsonReply({ calendars: [{ id: 5 }] });
  });
  pressed('Create time block');
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  leave();
  await flushPromises();
  expect(dialog.props('modelValue')).toBe(false);
  answers[0]?.();
  await flushPromises();
  expect(writes()).toHaveLength(blocks);
});
