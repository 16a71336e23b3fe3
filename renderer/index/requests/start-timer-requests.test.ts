import type { ApiRequest } from '@common/requests/records';
import type { TimerRecord, TimerStartRequest } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newTimerRecord } from '@shared/timers/timer-record';
import { useTimerStore } from '@shared/timers/timer-store';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useStartTimerRequests } from './start-timer-requests';

const TASKS: Record<string, object> = {
  7: { id: 7, content: 'Draw', 'project-id': 2, 'project-name': 'Site' },
  8: { id: 8, content: 'Done', completed: true },
  9: { id: 9, content: 'Secret', userPermissions: { canLogTime: false } },
  10: { id: 10, content: 'Elsewhere', 'project-id': 2 },
};

function answer({ url, method = 'GET', body }: ApiRequest) {
  const { pathname, searchParams } = new URL(url);
  if (method === 'POST') {
    const isTaken = body?.kind === 'json' && body.text.includes('"taskId":10');
    const timer = { id: 70, lastStartedAt: new Date().toISOString() };
    return isTaken ? jsonReply('A timer already exists', 409) : jsonReply({ timer });
  }
  if (searchParams.get('projectIds') === '4') {
    return jsonReply({ projects: [{ id: 4, status: 'active', activePages: { time: false } }] });
  }
  const [, kind, id = ''] = /^\/(tasks|projects)\/(\d+)\.json$/.exec(pathname) ?? [];
  if (kind === 'projects') return jsonReply({ project: { id, name: `Project ${id}` } });
  return TASKS[id] ? jsonReply({ 'todo-item': TASKS[id] }) : jsonReply(null, 404);
}

async function openWindow(waiting: TimerStartRequest[], answerTo = answer) {
  setActivePinia(createPinia());
  const stored: Partial<TimerRecord>[] = [
    { name: 'Known task', taskId: 3, projectId: 5 },
    { name: 'Known project', projectId: 6 },
  ];
  const { desktop, emit } = createTestBridge({
    dbLoadTimers: async () =>
      stored.map((fields, index) => newTimerRecord({ uuid: 'a', ...fields }, `${index + 1}`, 0)),
    dbAddTimer: async (timer) => timer as TimerRecord,
    apiRequest: async (request) => answerTo(request),
    takePendingTimerStart: async () => waiting.shift() ?? null,
  });
  const accountStore = useAccountStore();
  accountStore.accounts = [accountRecord('a'), accountRecord('b')];
  accountStore.currentAccount = accountRecord('a');
  const timerStore = useTimerStore();
  await timerStore.loadTimers('a');
  const requests = useStartTimerRequests({ timerStore, accountStore });
  requests.listen();
  const results = () => desktop.reportTimerStart.mock.calls.map(([result]) => result);
  return { ...requests, desktop, accountStore, timerStore, emit, results };
}

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks());

const task = (taskId: string) => ({ accountUuid: 'a', taskId });
const project = (projectId: string) => ({ accountUuid: 'a', projectId });

it('has a quit wait for the timer that was asked for just before', async () => {
  // First of all: a page joins the quit only once.
  const { markReady, emit, desktop } = await openWindow([task('7')]);
  markReady();
  emit('graceful-shutdown');
  await vi.waitFor(() => expect(desktop.notifyGracefulShutdownComplete).toHaveBeenCalled());
  expect(desktop.dbAddTimer).toHaveBeenCalledWith(expect.objectContaining({ name: 'Draw' }));
});

it.each([
  ['a task', task('7'), { status: 'started', synced: true, taskName: 'Draw' }],
  ['a task that has a timer', task('3'), { status: 'exists', taskName: 'Known task' }],
  ['a completed task', task('8'), { status: 'task-completed', taskName: 'Done' }],
  ['a task without the right', task('9'), { status: 'no-permission', taskName: 'Secret' }],
  ['a task that is gone', task('11'), { status: 'task-missing' }],
  [
    'a task with a timer on the service',
    task('10'),
    {
      status: 'failed',
      taskName: 'Elsewhere',
      message: 'This task already has a timer on Lumivane, and a task can only have one.',
    },
  ],
  [
    'a project whose tasks alone have timers',
    project('5'),
    { status: 'started', synced: true, projectName: 'Project 5', kind: 'project' },
  ],
  [
    'a project that has a timer',
    project('6'),
    { status: 'exists', projectName: 'Known project', kind: 'project' },
  ],
  [
    'a project without time tracking',
    project('4'),
    { status: 'refused', reason: 'project-time-off', projectName: 'Project 4', kind: 'project' },
  ],
  ['another account’s task', { accountUuid: 'b', taskId: '7' }, { status: 'wrong-account' }],
])('answers a request for %s', async (_name, request, result) => {
  const { markReady, results } = await openWindow([request]);
  markReady();
  await vi.waitFor(() => expect(results()).toEqual([result]));
});

it('waits until the timers are there, and then starts one after the other', async () => {
  const { markReady, emit, results, timerStore } = await openWindow([task('7'), task('7')]);
  emit('timer-start-pending');
  expect(results()).toEqual([]);
  markReady();
  emit('timer-start-pending');
  await vi.waitFor(() =>
    expect(results().map(({ status }) => status)).toEqual(['started', 'exists']),
  );
  expect(timerStore.activeTimer).toMatchObject({ name: 'Draw', lumivaneTimerId: 70 });
});

it('says so when the timer can’t be saved', async () => {
  const { markReady, results, desktop } = await openWindow([task('7')]);
  desktop.dbAddTimer.mockRejectedValue(new Error('The disk is full'));
  markReady();
  await vi.waitFor(() => expect(results()).toMatchObject([{ status: 'failed', taskName: 'Draw' }]));
});

it('stays with the account of the request when the window goes on to another', async () => {
  const askedFor: (string | null | undefined)[] = [];
  const { markReady, results, accountStore } = await openWindow([task('7')], (request) => {
    askedFor.push(request.accountUuid);
    accountStore.currentAccount = accountRecord('b');
    return answer(request);
  });
  markReady();
  await vi.waitFor(() => expect(results()).toMatchObject([{ status: 'started' }]));
  expect([askedFor[0], askedFor.at(-1)]).toEqual(['a', 'a']);
});

it('leaves the timer running that was started while the request was answered', async () => {
  const waiting = [task('7')];
  const { markReady, emit, results, timerStore } = await openWindow(waiting, (request) => {
    // Between the press in the tab and the service's new timer.
    if (request.url.includes('/tasks/7')) {
      vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1000);
      void timerStore.startTimer('2');
    }
    return answer(request);
  });
  markReady();
  emit('timer-start-pending');
  await vi.waitFor(() => expect(results()).toMatchObject([{ status: 'started' }]));
  expect(timerStore.activeTimer?.name).toBe('Known project');
  expect(timerStore.timers).toHaveLength(3);
});
