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

const MINUTE = 60;
/** The timer rested there with an hour. Then 3 hours were typed here, which the service hasn't got yet. */
const typedHere = (minutesAgo: number, restedMinutesAgo: number): LiveTimer =>
  ({
    lumivaneTimerId: 7,
    active: false,
    startedAt: secondsAgo(660 * MINUTE),
    restedAt: Date.parse(secondsAgo(restedMinutesAgo * MINUTE)),
    time: 180 * MINUTE,
    uncountedThere: 120 * MINUTE,
    countedAt: Date.parse(secondsAgo(minutesAgo * MINUTE)),
    pendingSync: ['time'],
  }) as LiveTimer;

it.each([
  ['holds what had run there until then', 10, 600, { counted: 175, startedAgo: 140 }, 180],
  ['does so when the line is back the next day', 300, 600, { counted: 170, startedAgo: 430 }, 180],
  ['does so when it had run there twice', 0, 600, { counted: 170, startedAgo: 70 }, 180],
  ['gets what ran there since', 90, 600, { counted: 120, startedAgo: 80 }, 180 + 60],
  ['gets what ran on there until a pause', 100, 600, { counted: 150, startedAgo: 130 }, 180 + 60],
  // To each start of the app the clocks differ a little otherwise.
  ['gives way to a later correction', 240, 240, { counted: 90, startedAgo: 659.99 }, 90],
  ['holds beside a shorter one of an unknown hour', 30, 600, { counted: 90, startedAgo: 660 }, 180],
  ['gives way to a longer one', 30, 600, { counted: 200, startedAgo: 660 }, 200],
])('a time typed here %s', (_, typedAgo, restedAgo, { counted, startedAgo }, minutes) => {
  const lastStartedAt = secondsAgo(startedAgo * MINUTE);
  const there = { id: 7, running: false, duration: counted * MINUTE, lastStartedAt };
  expect(withCountThere(typedHere(typedAgo, restedAgo), there, NOW).time).toBe(minutes * MINUTE);
});
