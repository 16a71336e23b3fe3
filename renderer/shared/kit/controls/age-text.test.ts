import { expect, it } from 'vitest';
import { ageText } from './age-text';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

it.each([
  [-5000, 'just now'],
  [9999, 'just now'],
  [10_000, '10 seconds ago'],
  [MINUTE, '1 minute ago'],
  [2 * MINUTE - 1, '1 minute ago'],
  [60 * MINUTE - 1, '59 minutes ago'],
  [DAY - 1, '23 hours ago'],
])('after %i ms says %s', (age, text) => {
  expect(ageText(1e12, 1e12 + age)).toBe(text);
});

it('gives the date after a day', () => {
  const time = new Date(2026, 1, 3, 9, 5).getTime();
  expect(ageText(time, time + DAY)).toMatch(/3.*05/);
});
