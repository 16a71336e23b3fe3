import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { isWithinWorkingHours, nextNothingTrackedAt, nextStartReminderAt } from './reminder-times';
import { DEFAULT_REMINDER_SETTINGS } from './working-hours';

beforeEach(() => void vi.stubEnv('TZ', 'Europe/Berlin'));
afterEach(() => void vi.unstubAllEnvs());

const at = (text: string): number => new Date(text).getTime();
const textOf = (instant: number | null) =>
  instant === null ? null : new Date(instant).toLocaleString('sv').slice(0, 16).replace(' ', 'T');
const schedule = { ...DEFAULT_REMINDER_SETTINGS, nothingTrackedEnabled: true };
const isMondayOff = (dayKey: string) => dayKey === '2026-03-09';

it.each<[string, string, Partial<typeof schedule>, string | null]>([
  ['within the day', '2026-03-06T16:50', {}, '2026-03-06T17:20'],
  ['past its end', '2026-03-06T17:10', {}, '2026-03-10T09:30'],
  ['before its start', '2026-03-05T07:00', {}, '2026-03-05T09:30'],
  ['over the change of the clocks', '2026-03-27T17:10', {}, '2026-03-30T09:30'],
  ['longer than any day', '2026-03-05T09:00', { intervalMinutes: 480, endTime: '10:00' }, null],
  ['without working days', '2026-03-05T09:00', { daysOfWeek: [] }, null],
])('reminds to start an interval after the last activity: %s', (_what, last, more, expected) => {
  const due = nextStartReminderAt(at(last), { ...schedule, ...more }, isMondayOff);
  expect(textOf(due)).toBe(expected);
});

it.each<[string, string, string | null, string | null]>([
  ['early', '2026-03-05T08:00', null, '2026-03-05T10:00'],
  ['a little late', '2026-03-05T10:30', null, '2026-03-05T10:00'],
  ['too late', '2026-03-05T10:31', null, '2026-03-06T10:00'],
  ['again on the same day', '2026-03-06T10:00', '2026-03-06', '2026-03-10T10:00'],
])('reminds once a working day that nothing is tracked: %s', (_what, now, fired, expected) => {
  expect(textOf(nextNothingTrackedAt(at(now), schedule, fired, isMondayOff))).toBe(expected);
});

it('reminds of nothing on days that end before it is due', () => {
  expect(nextNothingTrackedAt(at('2026-03-05T08:00'), { ...schedule, endTime: '10:00' })).toBe(
    null,
  );
});

it('knows the working hours', () => {
  const times = ['2026-03-05T08:59', '2026-03-05T09:00', '2026-03-05T17:30', '2026-03-07T12:00'];
  expect(times.map((time) => isWithinWorkingHours(at(time), schedule))).toEqual([
    false,
    true,
    false,
    false,
  ]);
});
