import { expect, it } from 'vitest';
import { instantOf, localDay } from './local-time';

it.each([
  ['2026-01-15', '09:00', 'America/New_York', '2026-01-15T14:00:00.000Z'],
  ['2026-07-15', '00:00', 'Asia/Kolkata', '2026-07-14T18:30:00.000Z'],
  // The days that clocks change: before and after the missing and the doubled hour.
  ['2026-03-29', '00:30', 'Europe/Berlin', '2026-03-28T23:30:00.000Z'],
  ['2026-03-29', '09:00', 'Europe/Berlin', '2026-03-29T07:00:00.000Z'],
  ['2026-10-25', '00:00', 'Europe/Berlin', '2026-10-24T22:00:00.000Z'],
  ['2026-10-25', '23:00:30', 'Europe/Berlin', '2026-10-25T22:00:30.000Z'],
])('%s %s in %s is %s, and the day is found again', (day, time, zone, instant) => {
  expect(instantOf(day, time, zone)).toBe(instant);
  expect(localDay(instant, zone)).toBe(day);
});
