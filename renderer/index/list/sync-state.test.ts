import type { TimerRecord } from '@common/timers/records';
import { expect, it } from 'vitest';
import { syncStateOf } from './sync-state';

type Timer = Parameters<typeof syncStateOf>[0];
const synced: Timer = { pendingSync: [], syncStatus: 'synced', lastSyncedAt: null };
const waiting = (...pendingSync: TimerRecord['pendingSync']): Timer => ({
  ...synced,
  ...{ pendingSync, syncStatus: 'error' },
});

it.each([
  [synced, true, 'live', /^Synced with Lumivane$/],
  [synced, false, 'resting', /^Synced with Lumivane\. Not connected/],
  [waiting(), true, 'error', /^Couldn't sync/],
  [waiting('time'), true, 'error', /change to the time hasn't/],
  [waiting('time', 'description'), false, 'error', /change to the time and description hasn't/],
  [
    { ...waiting('time'), pausedAt: 1 },
    true,
    'error',
    /hasn't heard yet that this timer is paused/,
  ],
])('says how a timer stands with the service', (timer, isConnected, state, text) => {
  expect(syncStateOf(timer, isConnected)).toEqual({ state, text: expect.stringMatching(text) });
});
