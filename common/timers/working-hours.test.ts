import { describe, expect, it } from 'vitest';
import {
  normalizeReminderSettings,
  parseTimeOfDay,
  reminderScheduleOf,
  resolveWorkingHours,
  sameHours,
  trackingScheduleOf,
  workingDaysPerWeek,
  workingHoursProblem,
} from './working-hours';

const weekdays = [1, 2, 3, 4, 5];
const hours = (startTime: string, endTime: string, daysOfWeek: unknown = weekdays) => ({
  startTime,
  endTime,
  daysOfWeek: daysOfWeek as number[],
});

it.each([
  ['00:00', 0],
  ['23:59', 1439],
  ['9:00', null],
  ['24:00', null],
  ['09:60', null],
  [900, null],
])('reads the time of day %o as %o', (text, minutes) => {
  expect(parseTimeOfDay(text)).toBe(minutes);
});

it.each([
  [hours('09:00', '17:30'), null],
  [undefined, 'time'],
  [hours('9', '17:30'), 'time'],
  [hours('17:30', '17:30'), 'order'],
  [hours('09:00', '17:30', []), 'days'],
  [hours('09:00', '17:30', [7, 'x']), 'days'],
])('finds the problem of working hours %o', (given, problem) => {
  expect(workingHoursProblem(given)).toBe(problem);
});

it('compares and counts days whatever their order and repeats', () => {
  expect(sameHours(hours('09:00', '17:00', [5, 1, 1]), hours('09:00', '17:00', [1, 5]))).toBe(true);
  expect(sameHours(hours('09:00', '17:00', [1]), hours('09:00', '17:00', [2]))).toBe(false);
  expect(workingDaysPerWeek(hours('09:00', '17:00', [5, 1, 1]))).toBe(2);
  expect(workingDaysPerWeek(hours('09:00', '17:00', []))).toBe(null);
});

it('replaces reminder values that do not fit, rather than bending them', () => {
  expect(
    normalizeReminderSettings({
      ...hours('18:00', '08:00', [5, 1, 9, 1]),
      intervalMinutes: 3,
      nothingTrackedEnabled: 'yes',
      nothingTrackedAfterMinutes: 480,
    }),
  ).toEqual({
    ...hours('09:00', '17:30', [1, 5]),
    intervalMinutes: 30,
    nothingTrackedEnabled: false,
    nothingTrackedAfterMinutes: 480,
  });
  expect(normalizeReminderSettings({ daysOfWeek: [] }).daysOfWeek).toEqual([]);
});

describe('settings of older versions', () => {
  const tracking = (schedule: object, enabled: boolean) => ({
    timeAssistantTrackingSchedule: { ...schedule, enabled },
  });
  const early = hours('08:00', '16:00');

  it.each([
    ['stored', { workingHours: early, reminders: hours('10:00', '12:00') }, early],
    [
      'reminders',
      { workingHours: hours('8', '9'), reminders: early, ...tracking({}, true) },
      early,
    ],
    ['timeAssistant', tracking(early, false), early],
    ['timeAssistant', tracking(hours('09:00', '17:00'), true), hours('09:00', '17:00')],
    ['default', tracking(hours('09:00', '17:00'), false), hours('09:00', '17:30')],
    ['default', { reminders: hours('10:00', '12:00', []) }, hours('09:00', '17:30')],
    ['default', null, hours('09:00', '17:30')],
  ] as const)('take their hours from: %s', (source, settings, workingHours) => {
    expect(resolveWorkingHours(settings)).toEqual({ source, workingHours });
  });
});

it('puts the working hours in place of the schedules that had hours of their own', () => {
  const reminders = { ...hours('10:00', '12:00'), intervalMinutes: 45 };
  expect(reminderScheduleOf(reminders, hours('07:00', '15:00'))).toMatchObject({
    ...hours('07:00', '15:00'),
    intervalMinutes: 45,
  });
  expect(trackingScheduleOf({ enabled: true }, undefined)).toEqual({
    ...hours('09:00', '17:30'),
    enabled: true,
  });
});
