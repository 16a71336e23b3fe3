import type { ApiReply } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { useAlert } from '@shared/page/useAlert';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { at, NO_ANSWER, service } from '../../drag/testing';
import { readLastProjectId, rememberLastProjectId } from '../../shared/logging-defaults';
import type { LoggableItem, SuggestedLogItem } from '../../shared/records';
import { settleSentLogs } from '../../shared/sent-log';
import { useSentLogs } from '../../shared/useSentLogs';
import BulkProjectAssignModal from './BulkProjectAssignModal.vue';
import EditSuggestionModal from './EditSuggestionModal.vue';
import LogSuggestionModal from './LogSuggestionModal.vue';
import type { EditableItem } from './records';

const { alertState, handleCancel, handleConfirm } = useAlert();
const website = { id: 3, name: 'Website' };
const task = { id: 8, name: 'Design' };
const LOGGED = jsonReply({ STATUS: 'OK', timeLogId: 99, timelog: { id: 99 } });
let bridge: ReturnType<typeof createTestBridge>;

beforeEach(() => {
  localStorage.clear();
  service.mockReset().mockImplementation(async ({ method, url }) => {
    if (method === 'POST') return LOGGED;
    return jsonReply(url.includes('/projects.json') ? { projects: [website] } : {});
  });
  const day = { sessions: [], workBlocks: [], suggestedLogs: [], appSummary: [], gaps: [] };
  bridge = createTestBridge({
    apiRequest: service,
    getDayTimeline: async (date) => ({ ...day, date, totalTrackedMs: 0, totalWorkBlockMs: 0 }),
  });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});

const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) =>
    textContent?.trim().startsWith(name),
  );

/** What was logged: the path, and the body. */
const logs = () =>
  service.mock.calls.flatMap(([{ method, url, body }]) =>
    method === 'POST' && body?.kind === 'json'
      ? [[new URL(url).pathname, JSON.parse(body.text)]]
      : [],
  );

const suggestion: SuggestedLogItem = {
  type: 'suggested-log',
  id: 'sug',
  title: 'Website',
  description: 'Draft',
  startTime: at(9, 7),
  endTime: at(9, 38),
  duration: 31 * 60_000,
  editedDuration: null,
  projectId: 3,
  projectName: 'Website',
  taskId: 8,
  taskName: 'Design',
  billable: true,
};

function openLog(item: LoggableItem) {
  const dialog = mount(LogSuggestionModal, {
    props: {
      ...{ modelValue: true, suggestion: item },
      'onUpdate:modelValue': (modelValue: boolean) => dialog.setProps({ modelValue }),
    },
    attachTo: document.body,
  });
  return dialog;
}

it('takes nothing that somebody has entered away with one Escape', async () => {
  const dialog = openLog(suggestion);
  const press = async (key: string, field = 'textarea') => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    document.querySelector(field)?.dispatchEvent(event);
    await flushPromises();
    return [dialog.props('modelValue'), alertState.isVisible];
  };
  const write = (words: string) => {
    const field = document.querySelector('textarea');
    if (field) field.value = words;
    field?.dispatchEvent(new Event('input', { bubbles: true }));
  };
  await press('2', '[role="spinbutton"]');
  expect(await press('Escape')).toEqual([true, true]);
  handleCancel();
  await flushPromises();
  expect(await press('Escape')).toEqual([true, true]);
  handleConfirm();
  await flushPromises();
  expect(dialog.props('modelValue')).toBe(false);

  await dialog.setProps({ modelValue: true });
  write('Drafts');
  write('Draft');
  expect(await press('Escape')).toEqual([false, false]);
});

it.each<[string, LoggableItem, path: string, body: object, logged: object]>([
  [
    'a suggestion on its task',
    suggestion,
    '/tasks/8/time_entries.json',
    { 'time-entry': { date: '20270105', time: '09:07', minutes: 31, isbillable: true } },
    { suggestionId: 'sug', linkedToEvent: false, projectId: 3, taskId: 8, taskName: 'Design' },
  ],
  [
    'a meeting on its event',
    { ...suggestion, id: 'event', taskId: null, calendarId: 5, _isCalendarEvent: true },
    '/projects/api/v3/calendars/5/events/event/time.json',
    { timelog: { date: '2027-01-05', time: '09:07:00', projectId: 3, taskId: null } },
    { suggestionId: 'event', linkedToEvent: true, isCalendarEvent: true },
  ],
  [
    'a drawn range on the last project',
    {
      id: null,
      startTime: new Date(at(0, 30)).toISOString(),
      duration: 90 * 60_000,
      description: '',
    },
    '/projects/3/time_entries.json',
    { 'time-entry': { time: '00:30', hours: 1, minutes: 30, isbillable: false } },
    { suggestionId: null, projectId: '3', projectName: 'Website' },
  ],
])('logs %s', async (_name, item, path, body, logged) => {
  rememberLastProjectId(3);
  const dialog = openLog(item);
  // At once: it waits until the project is known by its name.
  await flushPromises();
  button('Log time')?.click();
  await vi.waitFor(() => expect(dialog.props('modelValue')).toBe(false));
  expect(logs()).toMatchObject([[path, body]]);
  expect(dialog.emitted('logged')).toMatchObject([[{ timeLogId: 99, ...logged }]]);
});

const meeting = { ...suggestion, id: 'event', calendarId: 5, _isCalendarEvent: true } as const;

it.each<[string, item: SuggestedLogItem, reply: ApiReply, isShown: boolean]>([
  ['before the day shows that', suggestion, LOGGED, false],
  ['once the day shows that', suggestion, LOGGED, true],
  ['once the day shows a meeting’s', meeting, LOGGED, true],
  ['once the day shows one whose answer was lost', suggestion, NO_ANSWER, true],
])('asks before it logs again what was just logged, %s', async (_case, item, reply, isShown) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let answer = (): void => {};
  const others = service.getMockImplementation();
  service.mockImplementation(async (request) => {
    if (request.method !== 'POST') return others?.(request) ?? jsonReply({});
    await new Promise<void>((resolve) => (answer = resolve));
    return reply;
  });
  const first = openLog(item);
  await flushPromises();
  button('Log time')?.click();
  await vi.waitFor(() => expect(logs()).toHaveLength(1));
  first.unmount();

  openLog({ ...item, projectId: 4, projectName: 'Shop', taskId: null });
  answer();
  await flushPromises();
  if (isShown) {
    const day = { date: '2027-01-05', accountUuid: 'a' };
    const timeLogged = new Date(item.startTime).toISOString();
    const entries = [{ id: 99, taskId: task.id, minutes: 31, timeLogged }];
    const { sentLogs, forget } = useSentLogs();
    const listed = { day, entries, suggestions: [] };
    await forget(settleSentLogs(sentLogs, listed, Date.now()).settled);
    expect(useSentLogs().sentLogs).toEqual([]);
  }
  button('Log time')?.click();
  await vi.waitFor(() => expect(alertState).toMatchObject({ title: 'Already logged' }));
  expect(logs()).toHaveLength(1);
  handleCancel();
});

it.each([
  ['takes no time any more', 200, 'Select a project first'],
  ['nobody can see', 503, 'Projects failed to load'],
])('logs nothing on a remembered project that %s', async (_case, status, shown) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The page knows no projects of this account yet.
  useAccountStore().setCurrentAccount(accountRecord(`site${status}`), true);
  service.mockImplementation(async ({ url }) =>
    url.includes('/projects.json') ? jsonReply({ projects: [website] }, status) : jsonReply({}),
  );
  rememberLastProjectId(9);
  openLog({ ...suggestion, projectId: null, taskId: null });
  await flushPromises();
  button('Log time')?.click();
  await flushPromises();
  expect(button('Log time')?.disabled).toBe(true);
  expect(button(shown)).toBeDefined();
  expect(logs()).toEqual([]);
});

it('says nothing more of the last failure while it tries again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const answer = service.getMockImplementation();
  let fail = (): void => {};
  service.mockImplementation(async (request) => {
    if (request.method !== 'POST') return answer?.(request) ?? jsonReply({});
    await new Promise<void>((resolve) => (fail = resolve));
    return jsonReply({}, 500);
  });
  openLog(suggestion);
  const failure = () => document.body.textContent?.includes("Couldn't log this time");
  for (const attempt of [1, 2]) {
    await flushPromises();
    button('Log time')?.click();
    await vi.waitFor(() => expect(logs()).toHaveLength(attempt));
    expect(failure()).toBe(false);
    fail();
    await vi.waitFor(() => expect(failure()).toBe(true));
  }
});

const noTarget = { projectId: null, projectName: null, taskId: null, taskName: null };

it.each<[string, item: Partial<EditableItem>, description: string, updates: object]>([
  ['nothing', {}, 'Draft', { ...noTarget, billable: true }],
  ['the text', {}, 'Second draft', { ...noTarget, billable: true, description: 'Second draft' }],
  [
    'nothing, with a length of its own',
    { editedDuration: 20 * 60_000, projectId: 3, projectName: 'Website' },
    'Draft',
    {
      ...noTarget,
      projectId: 3,
      projectName: 'Website',
      billable: true,
      editedDuration: 1_200_000,
    },
  ],
])('stores of a suggestion what was changed: %s', async (_name, more, description, updates) => {
  const { id, startTime, duration } = suggestion;
  const item = { id, startTime, duration, billable: true, description: 'Draft', ...more };
  const dialog = mount(EditSuggestionModal, {
    props: { modelValue: true, suggestion: item },
    attachTo: document.body,
  });
  const field = document.querySelector('textarea');
  if (field) field.value = description;
  field?.dispatchEvent(new Event('input'));
  await flushPromises();
  button('Update')?.click();
  await vi.waitFor(() => expect(dialog.emitted('saved')).toBeDefined());
  expect(bridge.desktop.updateSuggestion.mock.calls[0]?.[3]).toEqual(updates);
  expect(dialog.emitted('saved')).toMatchObject([
    [{ suggestionId: id, updates, ruleToOpen: null }],
  ]);
});

it('assigns the last project to several items, or takes theirs away', async () => {
  rememberLastProjectId(3);
  const dialog = mount(BulkProjectAssignModal, {
    props: { modelValue: true, count: 4 },
    attachTo: document.body,
  });
  await flushPromises();
  const picker = dialog.getComponent({ name: 'ProjectPicker' });
  picker.vm.$emit('change', '', null);
  await flushPromises();
  button('Clear project')?.click();
  expect(dialog.emitted('apply')).toEqual([[{ ...noTarget, billable: null }, null]]);

  picker.vm.$emit('change', '3', 'Website');
  await flushPromises();
  button('Apply')?.click();
  const assignment = { ...noTarget, projectId: 3, projectName: 'Website', billable: false };
  expect(dialog.emitted('apply')?.[1]).toEqual([assignment, null]);
  expect(readLastProjectId()).toBe('3');
});

it('asks nothing when only the remembered project has gone', async () => {
  rememberLastProjectId(77, 'a');
  const dialog = openLog({ ...suggestion, projectId: null, taskId: null });
  await flushPromises();
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  document.querySelector('textarea')?.dispatchEvent(escape);
  await flushPromises();
  expect([dialog.props('modelValue'), alertState.isVisible]).toEqual([false, false]);
});
