import type { LiveTimer } from '@common/timers/records';
import { expect, it } from 'vitest';
import { endOfOthers, givenWay, isLaterStart, isPausedHere, verdictOn } from './running-timer';
import { runStateOf } from './run-state';
import { newTimerRecord } from './timer-record';

const NOW = Date.parse('2027-03-04T10:00:00Z');
const own = (secondsAgo: number) => ({ id: 'own', at: NOW - secondsAgo * 1000 });
const told = (secondsAgo: number, heardSecondsAgo?: number) => ({
  id: 'told',
  at: NOW - secondsAgo * 1000,
  heardAt: heardSecondsAgo === undefined ? undefined : NOW - heardSecondsAgo * 1000,
});

it.each([
  ['nothing else runs', told(60), null, null, 'runs'],
  ['it was started last', told(10), own(60), null, 'runs'],
  ['it was started before', told(60), own(10), null, 'gives-way'],
  ['the clocks differ a little', told(11, 5), own(10), null, 'runs'],
  ['the press came after the news of it', told(11, 10.5), own(10), null, 'gives-way'],
  ['the app was busy with earlier news', told(5, 30), own(20), null, 'runs'],
  ['a later press waits for its answer', told(60), own(90), own(1), 'runs-for-now'],
  ['it was started after a press that waits', told(1), null, own(3), 'runs'],
])('lets the last start run: %s', (_, start, running, starting, verdict) => {
  expect(verdictOn(start, { running, starting })).toBe(verdict);
});

it.each([1000, 0])('has two computers agree on two timers started %i ms apart', (apart) => {
  const heardAt = NOW + 500;
  const first = { id: 'first', at: NOW - apart, heardAt, serviceId: 7 };
  const second = { id: 'second', at: NOW, heardAt, serviceId: 8 };
  expect([isLaterStart(first, second), isLaterStart(second, first)]).toEqual([false, true]);
});

it.each([
  ['heard of at once, by a clock that is minutes behind', NOW - 300_000, NOW - 100, NOW - 100],
  ['found when the line is back', NOW - 3_600_000, undefined, NOW - 3_598_000],
])('lets the others count until a start: %s', (_how, at, heardAt, until) => {
  expect(endOfOthers({ id: 'other', at, heardAt }, NOW)).toBe(until);
});

it('leaves a timer that gives way the time that it ran, for the service to take over', () => {
  const timer: LiveTimer = {
    ...newTimerRecord({ isSynced: true, lumivaneTimerId: 7, time: 100 }, '1', NOW - 100_000),
    active: true,
  };
  const run = runStateOf({ ...timer, time: 0 }, NOW - 100_000);
  const waiting = { pendingSync: ['time'], pausedAt: NOW };
  expect(givenWay(timer, run, { until: NOW, now: NOW })).toEqual({ time: 100, ...waiting });
  expect(givenWay(timer, run, { until: NOW - 3000, now: NOW })).toEqual({ time: 97, ...waiting });
  expect(givenWay({ ...timer, isSynced: false }, run, { until: NOW, now: NOW })).toEqual({
    time: 100,
  });
});

it.each([
  ['the run that was paused here', -60, true],
  ['one that began since', 60, false],
])('tells %s from others', (_, seconds, isPaused) => {
  const lastStartedAt = new Date(NOW + seconds * 1000).toISOString();
  expect(isPausedHere({ pausedAt: NOW }, { lastStartedAt })).toBe(isPaused);
});
