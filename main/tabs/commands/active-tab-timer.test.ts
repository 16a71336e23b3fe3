import type { AccountRecord } from '@common/accounts/records';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { addTestTab, createTestParts } from '../testing';

const url = 'https://acme.lumivane.example/';
const account = { uuid: 'a', account: { installation: { url } } } as AccountRecord;
const startTimerForTask = vi.fn();
const toStrip = vi.fn();
let parts: TabWindowParts;

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers({ toFake: ['Date'] });
  startTimerForTask.mockResolvedValue(true);
  parts = createTestParts({
    context: {
      capabilities: { timerWindow: true },
      dataManager: { getAccounts: async () => [account] },
      startTimerForTask,
    },
  });
  Object.assign(parts, { sendToRenderer: toStrip });
  parts.state.accountUuid = 'a';
});
afterEach(() => parts.window?.destroy());

async function startOn(path: string): Promise<void> {
  addTestTab(parts, '1', { accountUuid: 'a', url: `${url}${path}` });
  parts.state.activeTabId = '1';
  await parts.activeTabTimer.startTimerForActiveTab();
}

it('hands over the task or the project; what comes of it arrives later', async () => {
  await startOn('app/projects/12/tasks/345');
  // The second click of a double click.
  await startOn('app/projects/12/tasks/345');
  await startOn('app/projects/12');
  expect(startTimerForTask.mock.calls).toEqual([
    [{ accountUuid: 'a', taskId: '345' }],
    [{ accountUuid: 'a', projectId: '12' }],
  ]);
  expect(toStrip).not.toHaveBeenCalled();
});

it('says at once why there is no timer', async () => {
  const answer = () => toStrip.mock.lastCall;
  await parts.activeTabTimer.startTimerForActiveTab();
  expect(answer()).toMatchObject([
    'start-timer-for-tab-result',
    { status: 'unavailable', reason: 'no-tab' },
  ]);
  await startOn('app/home');
  expect(answer()).toMatchObject([
    'start-timer-for-tab-result',
    { status: 'unavailable', reason: 'not-task' },
  ]);
  startTimerForTask.mockResolvedValueOnce(false);
  await startOn('tasks/1');
  const failed = ['start-timer-for-tab-result', { status: 'failed', kind: 'task' }];
  expect(answer()).toEqual(failed);
  toStrip.mockClear();
  startTimerForTask.mockRejectedValueOnce(new Error('The Timer window did not open'));
  await startOn('tasks/1');
  expect(answer()).toEqual(failed);
});

it('starts it for the tab that somebody has just gone to', async () => {
  addTestTab(parts, '1', { accountUuid: 'a', url: `${url}tasks/1` });
  addTestTab(parts, '2', { accountUuid: 'a', url: `${url}tasks/2` });
  parts.state.activeTabId = '1';
  void parts.queue.run('Tab switch', async () => {
    await Promise.resolve();
    parts.state.activeTabId = '2';
  });
  await parts.activeTabTimer.startTimerForActiveTab();
  expect(startTimerForTask).toHaveBeenCalledExactlyOnceWith({ accountUuid: 'a', taskId: '2' });
});
