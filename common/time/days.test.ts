import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { relativeDateText } from './date-text';
import { addDays, daysBetween } from './days';

beforeEach(() => void vi.stubEnv('TZ', 'Europe/Berlin'));
afterEach(() => void vi.unstubAllEnvs());

it.each([
  ['2026-01-31T15:30', 1, '2026-02-01T15:30'],
  ['2026-03-28T15:30', 1, '2026-03-29T15:30'],
  ['2026-10-24T23:30', 7, '2026-10-31T23:30'],
])('%s and %i days are %s', (from, days, to) => {
  const moved = addDays(new Date(from), days);
  expect(moved).toEqual(new Date(to));
  expect(daysBetween(new Date(from), moved)).toBe(days);
  expect(daysBetween(moved, new Date(from))).toBe(-days);
});

it.each([
  ['2026-03-29T00:00', 'Due Today', 'Starts Today'],
  ['2026-03-30T00:00', 'Due Tomorrow', 'Starts Tomorrow'],
  ['2026-03-28T23:59', 'Due Yesterday', 'Starts Yesterday'],
  ['2026-04-05T12:00', 'Due on Apr 5, 2026', 'Starts Apr 5, 2026'],
])('on 29 March calls %s %j and %j', (date, due, start) => {
  // A day of 23 hours.
  const today = new Date('2026-03-29T23:00');
  expect(relativeDateText(new Date(date), 'due', today)).toBe(due);
  expect(relativeDateText(new Date(date), 'start', today)).toBe(start);
});
