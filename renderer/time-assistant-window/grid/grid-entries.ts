import { isIdSet } from '@common/service/ids';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { CalendarEdits, CalendarEntry, ItemStatus } from '../calendar/records';
import type { ReadyItem } from '../dialogs/log/records';
import { recordOf } from '../shared/day-item';
import { withCalendarEdits } from '../store/calendar-edits';
import { calendarEventStatus, suggestionStatus } from '../timeline/item-status';
import type { GridCalendarEntry, GridEntry, StatusCounts } from './records';

interface GridDay {
  suggestedLogs: readonly SuggestedLog[];
  /** Also of other days. */
  calendarEvents: readonly CalendarEntry[];
  selectedDate: string;
  edits: ReadonlyMap<string, CalendarEdits>;
}

/** Here a task alone doesn't make an entry ready: the Project column would still be empty. */
function eventStatus(event: CalendarEntry, edits: CalendarEdits | undefined): ItemStatus {
  const status = calendarEventStatus(event, edits);
  return status === 'accepted' && !isIdSet(edits?.projectId) ? 'pending' : status;
}

function calendarEntry(event: CalendarEntry, edits: CalendarEdits | undefined): GridCalendarEntry {
  const edited = withCalendarEdits(event, edits);
  const { id, startTime, endTime } = edited;
  return {
    id: `cal-${id}`,
    type: 'calendar',
    event: edited,
    startTime,
    endTime,
    status: eventStatus(event, edits),
  };
}

/** The rows of a day by their start, suggestions before calendar entries of the same time. */
export function gridEntries(day: GridDay): GridEntry[] {
  const { suggestedLogs, calendarEvents, selectedDate, edits } = day;
  const isOnDay = ({ allDay, startTime }: CalendarEntry): boolean =>
    !allDay && startTime > 0 && (!selectedDate || tsToLocalDateStr(startTime) === selectedDate);
  const entries: GridEntry[] = [
    ...suggestedLogs.map((log) => {
      const { id, startTime, endTime } = log;
      return { id, type: 'log' as const, log, startTime, endTime, status: suggestionStatus(log) };
    }),
    ...calendarEvents.filter(isOnDay).map((event) => calendarEntry(event, edits.get(event.id))),
  ];
  return entries.sort((one, other) => one.startTime - other.startTime);
}

export function entryDuration(entry: GridEntry): number {
  const { timelog, editedDuration, duration } = recordOf(entry);
  if (timelog) return timelog.minutes * 60_000;
  return editedDuration || duration || Math.max(0, entry.endTime - entry.startTime);
}

export function countStatuses(entries: readonly GridEntry[]): StatusCounts {
  const counts = { all: entries.length, pending: 0, accepted: 0, logged: 0, discarded: 0 };
  for (const { status } of entries) counts[status] += 1;
  return counts;
}

/** What "Log all ready" would log, calendar entries of the days beside this one included. */
export function readyItems({ suggestedLogs, calendarEvents, edits }: GridDay): ReadyItem[] {
  return [
    ...suggestedLogs.filter(
      (log) =>
        suggestionStatus(log) === 'accepted' && !(log.surfacedOrphan && log.status === 'pending'),
    ),
    ...calendarEvents
      .filter(({ timelog, allDay, startTime }) => !timelog && !allDay && startTime > 0)
      .map((event) => calendarEntry(event, edits.get(event.id)))
      .filter(({ status }) => status === 'accepted')
      .map(({ event, status }) => ({ ...event, status, _isCalendarEvent: true as const })),
  ];
}
