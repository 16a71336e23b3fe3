import { expect, it } from 'vitest';
import {
  activeMsIfGapped,
  clampToDay,
  durationsRoughlyMatch,
  formatPromptDuration,
  minutesToLog,
  normalizeRange,
  splitByMidnight,
} from './recorded-time';

const minutes = (count: number) => count * 60_000;

it('cuts a span at each midnight', () => {
  const start = new Date(2027, 2, 4, 23, 30).getTime();
  const midnight = new Date(2027, 2, 5).getTime();
  expect(splitByMidnight(start, start + minutes(60))).toEqual([
    { startTime: start, endTime: midnight, date: '2027-03-04' },
    { startTime: midnight, endTime: start + minutes(60), date: '2027-03-05' },
  ]);
  expect(splitByMidnight(start, start)).toEqual([]);
  expect([1, 5, 9].map((time) => clampToDay(time, 3, 7))).toEqual([3, 5, 7]);
});

it('rounds durations as logs and prompts need them', () => {
  expect(
    [29_000, 90_000].map((duration) => minutesToLog({ duration, editedDuration: null })),
  ).toEqual([1, 2]);
  expect([59_400, 59_500, minutes(61)].map(formatPromptDuration)).toEqual(['59s', '0:01', '1:01']);
  expect(
    [
      [60, 66],
      [10, 16],
      [0, 0],
    ].map(([a = 0, b = 0]) => durationsRoughlyMatch(minutes(a), minutes(b))),
  ).toEqual([true, false, false]);
});

it('tells the active time only of a suggestion with a gap that nobody changed', () => {
  const suggestion = (active: number) => ({
    duration: minutes(60),
    appBreakdown: [{ appName: '', appId: '', durationLabel: '', duration: minutes(active) }],
  });
  expect([
    activeMsIfGapped(suggestion(50)),
    activeMsIfGapped(suggestion(59.5)),
    activeMsIfGapped({ ...suggestion(50), editedDuration: 1 }),
  ]).toEqual([minutes(50), null, null]);
  expect([normalizeRange(1, 2), normalizeRange(2, 1), normalizeRange(1, minutes(1441))]).toEqual([
    { startMs: 1, endMs: 2 },
    null,
    null,
  ]);
});
