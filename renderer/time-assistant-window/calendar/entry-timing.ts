import { timestampToMinuteOfDay } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import { formatServiceClock } from '@common/time/clock-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { allDayEventDates } from './all-day';
import type { CalendarEdits, CalendarEntry } from './records';

/** What an entry would be logged with. */
export interface CalendarEntryTiming {
  durationMs: number;
  /** "YYYY-MM-DD". */
  date: string;
  /** "HH:MM", on a 24-hour clock. */
  startTime: string;
  startTs: number;
  allDay: boolean;
}

/** `suggestionMinutes`, which rounds as the settings say. */
export type MinutesRule = (item: { duration?: number; editedDuration?: number | null }) => number;

type TimedEntry = Pick<
  CalendarEntry,
  'startTime' | 'endTime' | 'duration' | 'allDay' | 'inAllDayStrip' | 'rawEvent'
> & { editedDuration?: number | null };

/** A whole day of whatever length is logged as a working day. */
export const ALL_DAY_MS = 8 * 3_600_000;
const ALL_DAY_START = '09:00';

export function calendarEntryTiming(entry: TimedEntry | null): CalendarEntryTiming | null {
  if (!entry || !Number.isFinite(entry.startTime)) return null;
  const { startTime: startTs, endTime, duration, editedDuration, inAllDayStrip } = entry;
  const startDate = tsToLocalDateStr(startTs);
  if (inAllDayStrip) {
    const date = allDayEventDates(entry)?.firstDate ?? startDate;
    return {
      durationMs: ALL_DAY_MS,
      date,
      startTime: ALL_DAY_START,
      startTs: Date.parse(`${date}T${ALL_DAY_START}`),
      allDay: true,
    };
  }
  return {
    durationMs: editedDuration || duration || Math.max(0, endTime - startTs),
    date: startDate,
    startTime: formatServiceClock(timestampToMinuteOfDay(startTs)),
    startTs,
    allDay: false,
  };
}

/** With the start that the person gave it, which counts until the meeting itself is moved. */
export function withEditedStart<Entry extends TimeRange>(
  entry: Entry,
  edits: CalendarEdits | null | undefined,
): Entry {
  const { startTime, endTime } = entry;
  const { startTime: editedStart, originalStartTime } = edits ?? {};
  if (!editedStart || originalStartTime !== startTime) return entry;
  return { ...entry, startTime: editedStart, endTime: endTime + editedStart - startTime };
}

/** With the start and the length that the person gave it. */
export const editedTiming = (
  entry: CalendarEntry,
  edits: CalendarEdits | null,
): CalendarEntryTiming | null =>
  calendarEntryTiming({
    ...withEditedStart(entry, edits),
    ...(edits?.editedDuration && { editedDuration: edits.editedDuration }),
  });

/** The minutes of a suggestion, or of a calendar entry among suggestions. */
export function calendarItemMinutes(
  item: Parameters<MinutesRule>[0] & {
    _isCalendarEvent?: boolean;
    startTime?: number;
    endTime?: number;
    inAllDayStrip?: boolean;
  },
  minutesRule: MinutesRule,
): number {
  if (!item._isCalendarEvent) return minutesRule(item);
  const { editedDuration, duration, startTime = 0, endTime = 0, inAllDayStrip } = item;
  const ownMs = inAllDayStrip ? ALL_DAY_MS : duration || Math.max(0, endTime - startTime);
  return minutesRule({ duration: editedDuration || ownMs });
}
