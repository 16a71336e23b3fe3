import type { TimerStartRequest } from '@common/timers/records';
import type { BrowserWindow } from 'electron';
import { expect, it, vi } from 'vitest';
import { createTimerStartBroker } from './timer-start-broker';

const liveWindow = { isDestroyed: () => false } as BrowserWindow;

function broker({ timerWindow = true, window = liveWindow as BrowserWindow | null } = {}) {
  const announce = vi.fn();
  const showTimerWindow = vi.fn();
  const notifyTabWindow = vi.fn();
  const made = createTimerStartBroker({
    getCapabilities: () => ({ timerWindow }),
    ensureTimerWindow: async () => window,
    showTimerWindow,
    announce,
    notifyTabWindow,
  });
  return { ...made, announce, showTimerWindow, notifyTabWindow };
}

it('keeps the newest request until it is taken once, its ids as text', async () => {
  const { request, take, announce } = broker();
  await request({ accountUuid: 'a', projectId: '4' });
  expect(await request({ accountUuid: 'a', taskId: 7 as unknown as string, projectId: '4' })).toBe(
    true,
  );
  expect(announce).toHaveBeenCalledTimes(2);
  expect(take()).toEqual({ accountUuid: 'a', taskId: '7' });
  expect(take()).toBeNull();
});

it.each([
  ['no Timer window in this app mode', { timerWindow: false }, { accountUuid: 'a', taskId: '1' }],
  ['the window does not come up', { window: null }, { accountUuid: 'a', taskId: '1' }],
  ['no account', {}, { taskId: '1' }],
  ['no target', {}, { accountUuid: 'a' }],
])('refuses when there is %s, and keeps nothing', async (_name, options, request) => {
  const { take, ...made } = broker(options);
  expect(await made.request(request as TimerStartRequest)).toBe(false);
  expect(take()).toBeNull();
});

it('shows the Timer window for a timer that exists already', () => {
  const { report, showTimerWindow, notifyTabWindow } = broker();
  report({ status: 'started' });
  expect(showTimerWindow).not.toHaveBeenCalled();
  report({ status: 'exists' });
  expect(showTimerWindow).toHaveBeenCalledOnce();
  expect(notifyTabWindow).toHaveBeenCalledTimes(2);
});
