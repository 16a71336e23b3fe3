import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { EventEdge } from './records';

const WITH_OFFSET = /T.*(?:Z|[+-]\d{2}(?::?\d{2})?)$/i;

/** Whether a date-time says by itself which instant it is. */
export const hasOffset = (dateTime: string): boolean => WITH_OFFSET.test(dateTime);

/** Milliseconds since the epoch; not a number when the service told no time. */
export function parseEventTime(edge: EventEdge | null | undefined): number {
  const { dateTime, date, timeZone } = edge ?? {};
  if (dateTime) return hasOffset(dateTime) ? Date.parse(dateTime) : instantIn(timeZone, dateTime);
  return date ? Date.parse(`${date}T00:00:00`) : NaN;
}

/** A clock's time is that of the zone that it comes with; without one, of this computer's. */
function instantIn(zone: string | null | undefined, clockTime: string): number {
  if (!zone || !isKnownZone(zone)) return Date.parse(clockTime);
  let instant = Date.parse(`${clockTime}Z`);
  // The offset at the result counts; two steps find it, also on the day that clocks change.
  for (let step = 0; step < 2 && !Number.isNaN(instant); step += 1) {
    instant = Date.parse(clockTime + offsetAt(instant, zone));
  }
  return instant;
}

/** "+09:00". */
function offsetAt(instant: number, timeZone: string): string {
  const format = new Intl.DateTimeFormat('en', { timeZone, timeZoneName: 'longOffset' });
  const name = format.formatToParts(instant).find(({ type }) => type === 'timeZoneName')?.value;
  return name?.replace('GMT', '') || 'Z';
}

/** Other makers' names of zones, such as "Pacific Standard Time", are none here. */
function isKnownZone(timeZone: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone }));
  } catch {
    return false;
  }
}

/** "YYYY-MM-DD", in a zone that the system knows, else here. */
export function dateIn(zone: string | null | undefined, instant: number): string {
  if (!zone || !isKnownZone(zone)) return tsToLocalDateStr(instant);
  // Sweden writes dates so.
  return new Intl.DateTimeFormat('sv-SE', { timeZone: zone }).format(instant);
}

/** Days are counted from noon, where no change of clocks reaches. */
export const shiftDay = (date: string, days: number): string =>
  tsToLocalDateStr(addDays(new Date(`${date}T12:00:00`), days).getTime());

/** The days around one: events of the night begin or end on them. */
export const calendarDayWindow = (date: string): { firstDay: string; lastDay: string } => ({
  firstDay: shiftDay(date, -1),
  lastDay: shiftDay(date, 1),
});
