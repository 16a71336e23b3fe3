import type { ApiReply } from '@common/requests/records';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { useTimerStore } from '@shared/timers/timer-store';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useTimerMaintenance } from './useTimerMaintenance';

const START = Date.parse('2027-03-04T10:00:00Z');
const HOUR = 3_600_000;

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  sessionStorage.clear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Tasks by id: their status, or the answer to a question for one that no list names. */
type Tasks = Record<number, string | ApiReply>;

async function openWindow(stored: Partial<TimerRecord>[], tasks: Tasks = {}) {
  setActivePinia(createPinia());
  const documents = stored.map((fields, index) => ({
    ...newTimerRecord({ uuid: 'a', ...fields }, String(index + 1), START),
    ...fields,
  }));
  const asked: string[] = [];
  let isOnline = true;
  const bridge = createTestBridge({
    dbLoadTimers: async () => structuredClone(documents),
    dbDeleteById: async () => 1,
    async apiRequest({ url }) {
      const { pathname, searchParams } = new URL(url);
      const ids = searchParams.get('ids')?.split(',');
      asked.push(ids ? `${ids.length} tasks` : pathname);
      if (!isOnline) return jsonReply(null, 503);
      if (ids) {
        const known = ids.filter((id) => typeof tasks[Number(id)] === 'string');
        return jsonReply({ tasks: known.map((id) => ({ id, status: tasks[Number(id)] })) });
      }
      const answer = tasks[Number(/(\d+)\.json/.exec(pathname)?.[1])];
      return typeof answer === 'object' ? answer : jsonReply(null, 404);
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.currentAccount = accountRecord('a');
  const settings = useSettingsStore();
  settings.volume = 0;
  const store = useTimerStore();
  await store.loadTimers('a');
  let maintenance!: ReturnType<typeof useTimerMaintenance>;
  const open = () =>
    mount({ setup: () => void (maintenance = useTimerMaintenance()), template: '<i />' });
  open();
  return {
    ...bridge,
    accounts,
    settings,
    store,
    maintenance,
    asked,
    reload: () => (open(), maintenance),
    goOffline: () => void (isOnline = false),
    names: () => store.timers.map(({ name }) => name),
    told: () =>
      bridge.desktop.showNotification.mock.calls.map(([{ title, body }]) => `${title}: ${body}`),
  };
}

it('marks timers whose tasks ended, and asks for each task once', async () => {
  const { store, maintenance, asked } = await openWindow(
    [{ taskId: 1 }, { taskId: 2 }, { taskId: 2 }, { taskId: 3 }, { taskId: 4 }, { taskId: 5 }, {}],
    {
      1: 'new',
      2: 'completed',
      4: jsonReply({ 'todo-item': { completed: true } }),
      5: jsonReply(null, 403),
    },
  );
  await maintenance.checkTaskStatus();
  expect(store.timers.map(({ taskStatus }) => taskStatus)).toEqual([
    null,
    'completed',
    'completed',
    'deleted',
    'completed',
    null,
    null,
  ]);
  expect(asked).toEqual(['5 tasks', '/tasks/3.json', '/tasks/4.json', '/tasks/5.json']);
  await maintenance.checkTaskStatus();
  expect(asked).toHaveLength(4);
});

it('asks for many tasks in parts, and believes none of them when one fails', async () => {
  const { store, maintenance, asked, goOffline, settings } = await openWindow(
    Array.from({ length: 250 }, (_, index) => ({ taskId: index + 1 })),
    Object.fromEntries(Array.from({ length: 250 }, (_, index) => [index + 1, 'completed'])),
  );
  settings.removeCompleted = true;
  goOffline();
  await maintenance.checkTaskStatus();
  expect([store.timers.length, asked]).toEqual([250, ['100 tasks']]);
});

it.each([
  ['nothing without the settings', {}, ['empty', 'full', 'running', 'done']],
  ['empty ones', { removeDeleted: true }, ['full', 'running', 'done']],
  ['those with time too', { removeDeleted: true, onlyRemoveEmpty: false }, ['done']],
  ['those of completed tasks', { removeCompleted: true }, ['empty', 'full', 'running']],
])('removes %s', async (_what, changes, left) => {
  const { settings, store, maintenance, names, told } = await openWindow(
    [
      { name: 'empty', taskId: 1 },
      { name: 'full', taskId: 1, time: 60 },
      { name: 'running', taskId: 1 },
      { name: 'done', taskId: 2 },
    ],
    { 2: 'completed' },
  );
  Object.assign(settings, changes);
  await store.startTimer('3');
  await maintenance.checkTaskStatus();
  expect(names()).toEqual(left);
  const count = 4 - left.length;
  expect(told().filter((text) => text.startsWith('Timers removed'))).toHaveLength(count ? 1 : 0);
});

it('never judges the timers of one account by the tasks of another', async () => {
  const { accounts, settings, maintenance, names, asked } = await openWindow([
    { name: 'Plan', taskId: 1 },
  ]);
  settings.removeDeleted = true;
  const sweep = maintenance.checkTaskStatus();
  accounts.currentAccount = accountRecord('b');
  await sweep;
  await maintenance.checkTaskStatus({ force: true });
  expect([names(), asked]).toEqual([['Plan'], ['1 tasks']]);
});

it('tells once of a timer that has run for 8 hours, also after a reload', async () => {
  const { store, maintenance, told, reload } = await openWindow([{ name: 'Plan' }]);
  maintenance.startMaintenance();
  await store.startTimer('1');
  await vi.advanceTimersByTimeAsync(7.9 * HOUR);
  expect(told()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1.1 * HOUR);
  reload().startMaintenance();
  expect(told()).toEqual([expect.stringContaining('"Plan" has been running for 8 hours')]);

  await store.stopTimer('1');
  maintenance.checkLongRunning();
  await store.startTimer('1');
  maintenance.checkLongRunning();
  expect(told()[1]).toContain('9 hours');
});

it('rests while nobody sees the window', async () => {
  const { maintenance, asked } = await openWindow([{ taskId: 1 }], { 1: 'new' });
  maintenance.startMaintenance();
  await vi.advanceTimersByTimeAsync(300_000);
  expect(asked).toHaveLength(2);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(asked).toHaveLength(2);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  await flushPromises();
  expect(asked).toHaveLength(3);
});
