import { expect, it } from 'vitest';
import {
  isFullDayOff,
  reducedDailyTarget,
  unavailableDaysFrom,
  unavailableTimesOn,
} from './time-off';

const answer = {
  unavailableTimes: [
    { event: { id: 1, type: 'unavailableTimes' }, dates: { '2026-03-04': { totalMinutes: 120 } } },
    { event: { id: 2, type: 'publicHolidays' }, dates: { '2026-03-04': { totalMinutes: 480 } } },
    { event: { id: 3, type: 'publicHolidays' }, dates: { '2026-03-05': {} } },
    { event: { id: 4 }, dates: {} },
    { event: { id: 5 }, dates: { '2026-03-04': { totalUnavailableMinutes: 60 } } },
    { event: { id: 6 }, dates: { '2026-03-06': { totalMinutes: -5 } } },
    { event: {}, dates: { '2026-03-04': {} } },
    null,
  ],
  included: {
    publicHolidays: { 2: { description: 'Foundation Day', holidayGroupName: 'Holidays' } },
    unavailableTimes: {
      1: { type: { id: 8 }, description: 'Dentist' },
      4: { startDate: '2026-03-06T00:00:00Z', endDate: '2026-03-07T00:00:00Z', type: { id: 9 } },
      5: { deleted: true },
    },
    eventTypes: { 8: { name: 'Sick Leave' }, 9: { name: 'Sabbatical' } },
  },
};

it('reads what is off on a day, public holidays first', () => {
  expect(unavailableTimesOn(answer, '2026-03-04')).toMatchObject([
    {
      id: 'unavailable-publicHolidays-2',
      isPublicHoliday: true,
      allDay: true,
      description: 'Holidays - Foundation Day',
    },
    { id: 'unavailable-unavailableTimes-1', label: 'Sick leave', minutes: 120, allDay: false },
  ]);
});

it('sums up the days of a range', () => {
  const keys = ['2026-03-03', '2026-03-04', '2026-03-05', '2026-03-06', 'constructor'];
  expect(unavailableDaysFrom(answer, keys)).toEqual({
    '2026-03-04': { minutes: 600, allDay: true, labels: ['Public holiday', 'Sick leave'] },
    '2026-03-05': { minutes: 0, allDay: true, labels: ['Public holiday'] },
    '2026-03-06': { minutes: 0, allDay: false, labels: ['Unavailable'] },
  });
  expect(unavailableDaysFrom('<html>', keys)).toEqual({});
});

it.each([
  [450, null, 450, false],
  [450, { minutes: 120, allDay: false }, 330, false],
  [450, { minutes: 480, allDay: false }, 0, true],
  [450, { minutes: 0, allDay: true }, 0, true],
  [0, { minutes: 60, allDay: false }, 0, false],
])('of %i minutes and %j leaves %i', (target, off, left, isOff) => {
  const day = off && { ...off, labels: [] };
  expect([reducedDailyTarget(target, day), isFullDayOff(day, target)]).toEqual([left, isOff]);
});
