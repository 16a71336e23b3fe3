import type { LiveTimer } from '@common/timers/records';
import { expect, it } from 'vitest';
import { withCountThere } from './own-time';

it('keeps what the service lacks when the clock was set back', () => {
  const now = Date.parse('2027-03-04T10:00:00Z');
  const timer: Partial<LiveTimer> = {
    lumivaneTimerId: 7,
    active: true,
    time: 1800 + 600,
    uncountedThere: 1800,
    countedAt: now + 3_600_000,
    pendingSync: ['time'],
  };
  const lastStartedAt = new Date(now - 900_000).toISOString();
  const there = { id: 7, running: true, duration: 0, lastStartedAt };
  expect(withCountThere(timer as LiveTimer, there, now).time).toBe(1800 + 900);
});
