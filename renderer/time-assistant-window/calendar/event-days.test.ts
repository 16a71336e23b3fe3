import { beforeEach, expect, it, vi } from 'vitest';
import { allDayEventDates, allDayEventsOn, isInAllDayStrip } from './all-day';
import { calendarDayWindow, parseEventTime } from './event-time';
import type { CalendarEntry, EventEdge, ServiceCalendarEvent } from './records';

beforeEach(() => void vi.stubEnv('TZ', 'Europe/Berlin'));

it.each<[EventEdge | null, string]>([
  [{ dateTime: '2026-03-10T09:00:00+01:00', timeZone: 'Asia/Tokyo' }, '2026-03-10T08:00:00.000Z'],
  // Some makers leave the offset out, and name the zone that the clock hangs in.
  [{ dateTime: '2026-03-10T09:00:00.0000000', timeZone: 'Asia/Tokyo' }, '2026-03-10T00:00:00.000Z'],
  [{ dateTime: '2026-11-01T00:30:00', timeZone: 'America/New_York' }, '2026-11-01T04:30:00.000Z'],
  [
    { dateTime: '2026-03-10T09:00:00', timeZone: 'Pacific Standard Time' },
    '2026-03-10T08:00:00.000Z',
  ],
  [{ dateTime: '2026-03-10T09:00:00' }, '2026-03-10T08:00:00.000Z'],
  [{ date: '2026-03-10', timeZone: 'Asia/Tokyo' }, '2026-03-09T23:00:00.000Z'],
  [{ dateTime: 'soon' }, 'never'],
  [null, 'never'],
])('reads %j as %s', (edge, expected) => {
  const time = parseEventTime(edge);
  expect(Number.isNaN(time) ? 'never' : new Date(time).toISOString()).toBe(expected);
});

const entry = (fields: Partial<CalendarEntry>): CalendarEntry => {
  const { allDay = false, startTime = NaN, endTime = NaN } = fields;
  const inAllDayStrip = isInAllDayStrip({ allDay, startTime, endTime });
  return {
    title: '',
    rawEvent: {},
    ...fields,
    allDay,
    startTime,
    endTime,
    inAllDayStrip,
  } as CalendarEntry;
};
const allDay = (start: EventEdge | null, end: EventEdge | null): CalendarEntry =>
  entry({ allDay: true, startTime: 0, rawEvent: { start, end } satisfies ServiceCalendarEvent });
const timed = (start: string, end: string): CalendarEntry =>
  entry({ startTime: Date.parse(start), endTime: Date.parse(end) });

it.each<[string, CalendarEntry, string | null]>([
  ['its end is the day after', allDay({ date: '2026-03-10' }, { date: '2026-03-12' }), '10 – 11'],
  ['one day', allDay({ date: '2026-03-10' }, { date: '2026-03-10' }), '10 – 10'],
  ['no end', allDay({ date: '2026-03-10' }, null), '10 – 10'],
  [
    'an instant, where it was planned',
    allDay({ dateTime: '2026-03-10T00:00:00Z', timeZone: 'America/New_York' }, null),
    '09 – 09',
  ],
  [
    'a clock time, as it is written',
    allDay({ dateTime: '2026-03-10T00:00:00', timeZone: 'America/New_York' }, null),
    '10 – 10',
  ],
  ['midnight to midnight', timed('2026-03-10T00:00+01:00', '2026-03-11T00:00+01:00'), '10 – 10'],
  ['over midnight', timed('2026-03-10T22:00+01:00', '2026-03-11T22:00+01:00'), '10 – 11'],
  ['no time at all', entry({}), null],
])('an entry above the canvas covers its days: %s', (_name, event, expected) => {
  const dates = allDayEventDates(event);
  const days = dates && [dates.firstDate, dates.lastDate].map((date) => date.slice(8)).join(' – ');
  expect(days).toBe(expected);
});

it.each([
  ['a minute short of a day', '2026-03-10T18:00+01:00', '2026-03-11T17:59+01:00', false],
  ['a day when summer time begins', '2026-03-28T18:00+01:00', '2026-03-29T18:00+02:00', true],
  ['24 hours when it ends', '2026-10-24T18:00+02:00', '2026-10-25T17:00+01:00', true],
])('has an entry of a day or more above the canvas: %s', (_name, start, end, isAbove) => {
  expect(timed(start, end).inAllDayStrip).toBe(isAbove);
});

it('lists what stands above the canvas of a day, also when the clocks change', () => {
  const weekend = { ...allDay({ date: '2026-03-28' }, { date: '2026-03-30' }), title: 'Weekend' };
  const onCall = { ...timed('2026-03-28T18:00+01:00', '2026-03-29T19:00+02:00'), title: 'On call' };
  const party = { ...timed('2026-03-28T18:00+01:00', '2026-03-29T02:00+01:00'), title: 'Party' };
  const shown = (date: string) =>
    allDayEventsOn([onCall, party, weekend], date).map(({ title }) => title);
  expect(['2026-03-28', '2026-03-29', '2026-03-30', ''].map(shown)).toEqual([
    ['Weekend', 'On call'],
    ['Weekend', 'On call'],
    [],
    [],
  ]);
  expect(calendarDayWindow('2026-03-29')).toEqual({
    firstDay: '2026-03-28',
    lastDay: '2026-03-30',
  });
});
