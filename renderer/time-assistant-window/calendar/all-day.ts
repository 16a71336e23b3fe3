import { addDays } from '@common/time/days';
import { isLocalDay, tsToLocalDateStr } from '@common/time/local-day';
import { dateIn, hasOffset, shiftDay } from './event-time';
import type { CalendarEntry, EventEdge } from './records';

export const DAY_MS = 86_400_000;

/**
 * Whether an entry stands above the canvas: all-day ones, and those of a day's length and more. When
 * summer time begins, that is 23 hours.
 */
export const isInAllDayStrip = ({
  allDay,
  startTime,
  endTime,
}: Pick<CalendarEntry, 'allDay' | 'startTime' | 'endTime'>): boolean =>
  allDay || endTime >= Math.min(startTime + DAY_MS, addDays(new Date(startTime), 1).getTime());

interface EventDates {
  /** "YYYY-MM-DD". */
  firstDate: string;
  lastDate: string;
}

/** The first and last day of an entry above the canvas; null when it has no time. */
export function allDayEventDates({
  allDay,
  startTime,
  endTime,
  rawEvent,
}: Pick<CalendarEntry, 'allDay' | 'startTime' | 'endTime' | 'rawEvent'>): EventDates | null {
  if (!allDay) {
    if (!Number.isFinite(startTime)) return null;
    const last = endTime > startTime ? endTime - 1 : startTime;
    return { firstDate: tsToLocalDateStr(startTime), lastDate: tsToLocalDateStr(last) };
  }
  const firstDate = dateOf(rawEvent.start, startTime);
  if (!firstDate) return null;
  // The service names the day after the last one.
  const endDate = dateOf(rawEvent.end, endTime);
  const lastDate = endDate && shiftDay(endDate, -1);
  return { firstDate, lastDate: lastDate && lastDate > firstDate ? lastDate : firstDate };
}

/** The day as it is written; an instant's day depends on where the event was planned. */
function dateOf(edge: EventEdge | null | undefined, otherwise: number): string | null {
  const text = edge?.dateTime || edge?.date || '';
  const written = text.slice(0, 10);
  if (isLocalDay(written) && !hasOffset(text)) return written;
  const parsed = Date.parse(text);
  const instant = Number.isNaN(parsed) ? otherwise : parsed;
  return Number.isFinite(instant) ? dateIn(edge?.timeZone, instant) : null;
}

/** The entries that stand above the canvas of a day. */
export function allDayEventsOn(entries: readonly CalendarEntry[], date: string): CalendarEntry[] {
  if (!date) return [];
  return entries
    .filter((entry) => {
      const dates = entry.inAllDayStrip ? allDayEventDates(entry) : null;
      return dates !== null && dates.firstDate <= date && date <= dates.lastDate;
    })
    .sort((one, other) => one.startTime - other.startTime || one.title.localeCompare(other.title));
}
