import type { LiveTimer, ServiceTimer } from '@common/timers/records';
import { expect, it } from 'vitest';
import { withCountThere } from './own-time';

const NOW = Date.parse('2027-03-04T10:00:00Z');
const secondsAgo = (seconds: number): string => new Date(NOW - seconds * 1000).toISOString();

it.each<[string, Partial<LiveTimer>, Partial<ServiceTimer>, number]>([
  [
    'while it ran',
    { active: true, time: 1800 + 600, countedAt: NOW + 3_600_000 },
    { running: true, duration: 0, lastStartedAt: secondsAgo(900) },
    1800 + 900,
  ],
  [
    'before it ran there unseen',
    { time: 1800, countedAt: NOW - 300_000, restedAt: NOW - 600_000 },
    { duration: 600, lastStartedAt: secondsAgo(7200) },
    1800 + 600,
  ],
  [
    'after a time was typed',
    { time: 1800, countedAt: NOW + 1_800_000, restedAt: NOW - 600_000 },
    { duration: 3600, lastStartedAt: secondsAgo(7200) },
    1800 + 3600,
  ],
])('keeps what the service lacks when the clock was set back %s', (_, timer, there, time) => {
  const known = { lumivaneTimerId: 7, active: false, startedAt: secondsAgo(36_000), ...timer };
  const waiting = { ...known, uncountedThere: 1800, pendingSync: ['time'] } as LiveTimer;
  const told = { id: 7, running: false, duration: 0, ...there };
  expect(withCountThere(waiting, told, NOW).time).toBe(time);
});
