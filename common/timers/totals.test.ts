import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { UnavailableDay } from './records';
import {
  buildTimelogQuery,
  buildTotals,
  dailyTargetMinutesFromHours,
  getTotalsRange,
  summarizeTimelogs,
  unavailableRange,
} from './totals';

const inZone = (zone: string): void => void vi.stubEnv('TZ', zone);
beforeEach(() => inZone('Europe/Berlin'));
afterEach(() => void vi.unstubAllEnvs());

it.each([
  ['a Wednesday', 'Europe/Berlin', '2026-03-04T12:00', ['2026-03-02', '2026-03-09', 24, 168]],
  ['a Sunday', 'Europe/Berlin', '2026-03-08T23:59', ['2026-03-02', '2026-03-09', 24, 168]],
  ['a short day', 'Europe/Berlin', '2026-03-29T12:00', ['2026-03-23', '2026-03-30', 23, 167]],
  [
    'a day without midnight',
    'Africa/Cairo',
    '2026-04-24T12:00',
    ['2026-04-20', '2026-04-27', 23, 167],
  ],
])('finds the day and week of %s', (_what, zone, now, expected) => {
  inZone(zone);
  const { dayStart, dayEnd, weekStart, weekEnd } = getTotalsRange(new Date(now));
  const hours = (from: Date, to: Date) => (to.getTime() - from.getTime()) / 3_600_000;
  const days = [weekStart, weekEnd].map((day) => day.toLocaleDateString('sv'));
  expect([...days, hours(dayStart, dayEnd), hours(weekStart, weekEnd)]).toEqual(expected);
});

it('asks for the logs of the local week and the days beside it', () => {
  expect(buildTimelogQuery(new Date('2026-03-04T12:00'), 7)).toMatchObject({
    startDate: '2026-02-28T23:00:00.000Z',
    endDate: '2026-03-09T22:59:59.000Z',
    assignedToUserIds: 7,
  });
  expect(unavailableRange(new Date('2026-03-04T12:00'))).toMatchObject({
    startDate: '2026-03-02',
    endDate: '2026-03-15',
  });
});

it('counts each log on its local day', () => {
  inZone('America/New_York');
  const logs = [
    { timeLogged: '2026-03-02T05:00:00Z', minutes: 1 },
    { timeLogged: '2026-03-02T04:59:59Z', minutes: 10 },
    { timeLogged: '2026-03-09T04:00:00Z', minutes: 100 },
    { date: '2026-03-04T15:00:00Z', minutes: '1000' },
    { date: '2026-03-04', minutes: 10_000 },
    // Without a start time, by somebody who is at home in London.
    {
      timeLogged: '2026-03-04T00:00:00Z',
      date: '2026-03-04T00:00:00Z',
      hasStartTime: false,
      minutes: 100_000,
    },
    { timeLogged: '2026-03-04T15:00:00Z', minutes: 'x' },
    { timeLogged: 'soon', minutes: 1 },
  ];
  expect(summarizeTimelogs(logs, new Date('2026-03-04T12:00'))).toEqual({
    todayMinutes: 111_000,
    weekMinutes: 111_001,
  });
});

it.each([
  [undefined, 450],
  [-1, 450],
  ['x', 450],
  [0.25, 30],
  [7.75, 465],
  [25, 1440],
])('takes %j hours a day as %i minutes', (hours, minutes) => {
  expect(dailyTargetMinutesFromHours(hours)).toBe(minutes);
});

const off = (minutes: number, allDay = false): UnavailableDay => ({
  minutes,
  allDay,
  labels: ['Training'],
});

it.each<[string, Partial<Parameters<typeof buildTotals>[0]>, object]>([
  [
    'no time off known',
    { workingDays: [1, 2, 3, 4] },
    { dailyTargetMinutes: 480, weeklyTargetMinutes: 1920, dayTargets: null, todayFraction: 0.5 },
  ],
  [
    'no valid days',
    { workingDays: [9], workingDaysPerWeek: 9, dailyTargetMinutes: 0 },
    { dailyTargetMinutes: 450, weeklyTargetMinutes: 2250 },
  ],
  [
    'hours off today, a day off this week, and one on a free day',
    {
      workingDays: [1, 2, 3, 4, 5],
      unavailableByDate: {
        '2026-03-04': off(120),
        '2026-03-05': off(0, true),
        '2026-03-07': off(480),
      },
    },
    {
      dailyTargetMinutes: 360,
      dailyReductionMinutes: 120,
      weeklyTargetMinutes: 3 * 480 + 360,
      weeklyReductionMinutes: 600,
      todayOff: false,
      todayUnavailableLabels: ['Training'],
    },
  ],
  [
    'today off',
    { workingDays: [3], unavailableByDate: { '2026-03-04': off(480) } },
    { todayOff: true, dailyTargetMinutes: 0, todayFraction: 0, weekFraction: 0 },
  ],
])('lowers targets: %s', (_what, given, expected) => {
  const totals = buildTotals({
    todayMinutes: 240,
    weekMinutes: 900,
    unloggedSeconds: 119,
    dailyTargetMinutes: 480,
    now: new Date('2026-03-04T12:00'),
    ...given,
  });
  expect(totals).toMatchObject({ unloggedMinutes: 1, ...expected });
});
