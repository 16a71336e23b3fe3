import { expect, it } from 'vitest';
import { clampEstimateMinutes, formatEstimate } from './estimate';
import { orderStartAndDue } from './task-dates';

const MAY = { startDate: '2026-05-10', dueDate: '2026-05-12' };

it.each([
  ['startDate', '2026-05-20', '2026-05-20', '2026-05-20'],
  ['startDate', '2026-05-12', '2026-05-12', '2026-05-12'],
  ['dueDate', '2026-05-01', '2026-05-01', '2026-05-01'],
  ['dueDate', '2026-06-01', '2026-05-10', '2026-06-01'],
  ['startDate', '', '', '2026-05-12'],
  ['dueDate', '', '2026-05-10', ''],
] as const)('a %s of "%s" gives %s to %s', (dateType, date, startDate, dueDate) => {
  expect(orderStartAndDue(MAY, dateType, date)).toEqual({ startDate, dueDate });
});

it('leaves an unset date unset', () => {
  const none = { startDate: '', dueDate: '' };
  expect(orderStartAndDue(none, 'startDate', '2026-05-20').dueDate).toBe('');
  expect(orderStartAndDue(none, 'dueDate', '2026-05-20').startDate).toBe('');
});

it.each([
  [0, ''],
  [-5, ''],
  ['no number', ''],
  [45.4, '45m'],
  [60, '1h'],
  [90, '1h 30m'],
  [2_000_000, '16666h 39m'],
])('an estimate of %s minutes reads "%s"', (minutes, text) => {
  expect(formatEstimate(minutes)).toBe(text);
  expect(clampEstimateMinutes(minutes)).toBeLessThan(1_000_000);
});
