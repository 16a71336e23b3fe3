import type { ApiReply } from '@common/requests/records';
import type { ServiceTask } from '@common/tasks/records';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { useTimerStore } from '@shared/timers/timer-store';
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import ImportTasksModal from './ImportTasksModal.vue';
import { isInPreset } from '@common/tasks/task-presets';

const body = new DOMWrapper(document.body);
const task = (id: number, content: string, more: Partial<ServiceTask> = {}) => ({
  id,
  content,
  'project-name': 'Website',
  ...more,
});

function answer(tasks: object[], total = tasks.length, pages = 1): ApiReply {
  const reply = jsonReply({ 'todo-items': tasks });
  return {
    ...reply,
    headers: { ...reply.headers, 'x-pages': `${pages}`, 'x-records': `${total}` },
  };
}

/** The dialog over some timers; the lists that it asks for are answered by `reply`. */
async function openDialog(
  reply: (url: URL) => ApiReply | Promise<ApiReply>,
  timers: Partial<TimerRecord>[] = [],
  dbAddTimer = async (timer: TimerRecord) => timer,
) {
  setActivePinia(createPinia());
  const asked: URL[] = [];
  createTestBridge({
    dbLoadTimers: async () => timers.map((fields, index) => newTimerRecord(fields, `${index}`, 0)),
    dbAddTimer,
    apiRequest: async (request) => {
      const url = new URL(request.url);
      if (url.pathname.endsWith('projects.json')) return jsonReply({ projects: [] });
      asked.push(url);
      return reply(url);
    },
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const store = useTimerStore();
  await store.loadTimers('a');
  const dialog = mount(ImportTasksModal, { props: { modelValue: true } });
  await flushPromises();
  return { asked, store, dialog };
}

const rows = () => body.findAll('li').map((row) => row.find('label').text());
const press = async (text: string) => {
  await body
    .findAll('button')
    .find((button) => button.text().startsWith(text))
    ?.trigger('click');
  await flushPromises();
};
const search = async (text: string) => {
  await body.find('#importTaskSearch').setValue(text);
  await vi.advanceTimersByTimeAsync(300);
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  useAlert().closeAlert();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('adds a timer for each ticked task, also of a list that shows no more', async () => {
  const mine = [
    task(1, 'Timed'),
    task(2, 'Closed to me', { userPermissions: { canLogTime: false } }),
    task(3, 'Design', { 'estimated-minutes': '90' }),
    task(4, 'Refused by the disk'),
  ];
  const { store, dialog } = await openDialog(
    () => answer(mine),
    [{ taskId: '1', uuid: 'a' }],
    async (timer) => {
      if (timer.taskId === 4) throw new Error('disk full');
      return timer;
    },
  );
  expect(body.text()).toContain('1 already has a timer');
  await body.find('input[type="checkbox"]').setValue(true);
  await press('By project');
  expect(body.text()).toContain('Choose a project to list its tasks.');
  await press('Add timers');
  expect(store.timers.slice(1)).toMatchObject([
    { name: 'Design', taskId: 3, estimateMins: 90, uuid: 'a', isSynced: false, active: false },
  ]);
  const result = { message: "Added 1 timer. 1 couldn't be added.", tone: 'warning' };
  expect(useAlert().alertState).toMatchObject(result);
  expect(dialog.emitted('update:modelValue')).toEqual([[false]]);
});

it('searches by itself where the service ignores the search', async () => {
  const all = [task(1, 'Fix the menu'), task(2, 'Write texts')];
  const { asked } = await openDialog((url) =>
    url.searchParams.get('searchTerm') === 'hidden word'
      ? answer([all[1] ?? {}])
      : answer(all, 300, 2),
  );
  expect(body.find('#importTasksCapped').text()).toMatch(/^Showing 2 of 300 tasks\./);
  await search('menu');
  expect([rows(), body.find('#importTasksCapped').exists()]).toEqual([
    ['Fix the menuWebsite'],
    false,
  ]);
  // Found in what the dialog can't see.
  await search('hidden word ');
  expect(rows()).toEqual(['Write textsWebsite']);
  expect(Object.fromEntries(asked.at(-1)?.searchParams ?? [])).toEqual({
    page: '1',
    pageSize: '250',
    filter: 'active',
    includeCompletedTasks: '0',
    searchTerm: 'hidden word',
    'responsible-party-ids': '12',
  });
});

it('shows the newest list alone, and lets a failed one be tried again', async () => {
  let answerFirst = (_reply: ApiReply): void => {};
  const replies: (ApiReply | Promise<ApiReply>)[] = [
    new Promise((resolve) => (answerFirst = resolve)),
    jsonReply({}, 500),
    answer([task(5, 'Late', { 'due-date': '20000101' }), task(6, 'Undated')]),
  ];
  await openDialog(() => replies.shift() ?? answer([]));
  await press('Overdue');
  answerFirst(answer([task(1, 'Outdated', { 'due-date': '20000101' })]));
  await flushPromises();
  expect(body.text()).toContain("Couldn't load tasks.");
  await press('Try again');
  expect(rows()).toEqual(['LateWebsite']);
});

const [wednesday, sunday] = [new Date(2026, 11, 23, 23), new Date(2026, 11, 27)];
it.each([
  ['20261222', wednesday, ['overdue']],
  ['20261223', wednesday, ['due-week']],
  ['20261227', wednesday, ['due-week']],
  ['20261228', wednesday, []],
  ['20261228', sunday, []],
  ['20261227', sunday, ['due-week']],
  ['', wednesday, []],
] as const)('finds a task due %s in its preset', (dueDate, today, presets) => {
  const found = (['overdue', 'due-week'] as const).filter((preset) =>
    isInPreset({ 'due-date': dueDate }, preset, today),
  );
  expect(found).toEqual(presets);
});
