import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import { isInAllDayStrip } from './all-day';
import { BLOCKED_TIME_CALENDAR } from './blocked-time-calendars';
import { ALL_DAY_MS } from './entry-timing';
import { parseEventTime } from './event-time';
import { readTimeBlock } from './read-time-block';
import type {
  CalendarEntry,
  CalendarGuest,
  CalendarType,
  EntryTimelog,
  EventEdge,
  TimeBlockInfo,
} from './records';
import type { IncludedWithEvents, ServiceEvent } from './service-events';

/** One event of an answer as the page shows it; its times are no numbers when they can't be read. */
export function normaliseCalendarEvent(
  event: ServiceEvent,
  included: IncludedWithEvents,
  calendarType: CalendarType,
  calendarId: ServiceId | null,
): CalendarEntry {
  const isTimeBlock = calendarType === BLOCKED_TIME_CALENDAR;
  const timeBlock = isTimeBlock ? readTimeBlock(event.timeblock, included) : null;
  const allDay = event.allDay === true;
  // A whole day is the same day everywhere.
  const timeOf = (edge: EventEdge | null | undefined): number =>
    parseEventTime(allDay ? { ...edge, timeZone: null } : edge);
  const [startTime, endTime] = [timeOf(event.start), timeOf(event.end)];
  const inAllDayStrip = isInAllDayStrip({ allDay, startTime, endTime });
  const ownCalendar = event.calendar?.id;
  return {
    id: String(event.id),
    title: timeBlock?.taskName || timeBlock?.projectName || event.summary || event.title || '',
    description: event.description || '',
    startTime,
    endTime,
    duration: inAllDayStrip ? ALL_DAY_MS : endTime - startTime,
    allDay,
    inAllDayStrip,
    status: event.status || '',
    type: event.type || '',
    calendarType,
    calendarId: isIdSet(ownCalendar) ? ownCalendar : isTimeBlock ? calendarId : null,
    isTimeBlock,
    timeBlock,
    guests: guestsOf(event, included),
    organizer: organizerOf(event, included),
    timelog: timelogOf(event, included, timeBlock),
    rawEvent: event,
  };
}

function guestsOf(
  { attendees, organizer }: ServiceEvent,
  { users }: IncludedWithEvents,
): CalendarGuest[] {
  return (attendees ?? []).map(({ user, status, canEdit }) => {
    const id = user?.user?.id ?? null;
    const person = (isIdSet(id) && users?.[id]) || user;
    const { firstName, lastName, fullName, email, avatarUrl } = person ?? {};
    return {
      id,
      fullName: (firstName && lastName ? `${firstName} ${lastName}` : fullName || email) || '',
      avatarUrl: avatarUrl || '',
      status: status || '',
      isOrganizer: canEdit === true && isSameId(id, organizer?.user?.id),
    };
  });
}

function organizerOf(
  { organizer }: ServiceEvent,
  { users }: IncludedWithEvents,
): CalendarEntry['organizer'] {
  const user = organizer?.user;
  return (isIdSet(user?.id) && users?.[user.id]) || user || null;
}

function timelogOf(
  { timelog, timeblock }: ServiceEvent,
  { timelogs, projects, tasks }: IncludedWithEvents,
  block: TimeBlockInfo | null,
): EntryTimelog | null {
  const ofBlock = typeof timeblock?.timelog === 'object' ? timeblock.timelog : null;
  const own = isIdSet(timelog?.id) ? timelog : ofBlock;
  if (!isIdSet(own?.id)) return null;
  const log = timelogs?.[own.id] ?? own;
  const project = (isIdSet(log.project?.id) && projects?.[log.project.id]) || log.project || null;
  const task = (isIdSet(log.task?.id) && tasks?.[log.task.id]) || log.task || null;
  return {
    id: own.id,
    minutes: Number(log.minutes) || 0,
    isBillable: log.isBillable === true,
    description: log.description || '',
    timeLogged: log.timeLogged || log.date || null,
    project: project?.name || !block ? project : { id: block.projectId, name: block.projectName },
    task: task ?? (block?.taskId ? { id: block.taskId, name: block.taskName } : null),
  };
}
