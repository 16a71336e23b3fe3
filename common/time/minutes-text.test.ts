import { expect, it } from 'vitest';
import {
  durationMsToMinutes,
  formatDurationMs,
  formatMinutes,
  formatMinutesDuration,
} from './minutes-text';

it.each([
  [-5, '0m', '0m', '< 1m'],
  [0, '0m', '0m', '< 1m'],
  [0.2, '0m', '1m', '1m'],
  [59.6, '1h', '1h', '1h'],
  [61, '1h 1m', '1h 1m', '1h 1m'],
  [120, '2h', '2h', '2h'],
  [NaN, '0m', '0m', '< 1m'],
])('writes %d minutes', (minutes, text, spent, recorded) => {
  expect(formatMinutes(minutes)).toBe(text);
  expect(formatMinutesDuration(minutes)).toBe(spent);
  expect(formatDurationMs(minutes * 60_000)).toBe(recorded);
});

it('rounds to the nearest minute', () => {
  expect([29_999, 30_000, 90_001].map(durationMsToMinutes)).toEqual([0, 1, 2]);
});
