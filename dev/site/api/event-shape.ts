import { withOffset } from '../world/local-time';
import type { Calendar, CalendarEvent, Installation } from '../world/records';
import type { World } from '../world/world';

/** Calendars that people subscribe to are known by an address, the others by their number. */
export function calendarId({ id, address }: Calendar): number | string {
  return address ?? id;
}

export function calendarShape(calendar: Calendar): object {
  const { type, name, userId } = calendar;
  return { id: calendarId(calendar), type, name, userId };
}

/** Occurrences of a series are named after the series' day as well, so their ids are no numbers. */
export function eventIdText(event: CalendarEvent): string {
  if (!event.recurringEventId) return String(event.id);
  return `${event.id}_${event.start.slice(0, 10).replaceAll('-', '')}`;
}

/** The stored event that an id in a path stands for. */
export function eventOfId(installation: Installation, id: string): CalendarEvent | undefined {
  return installation.events.get(/^\d+/.exec(id)?.[0]);
}

/** Calendars of other makers learn of a time log with a delay; time blocks know it at once. */
export function shownLogId(
  world: World,
  installation: Installation,
  event: CalendarEvent,
): number | undefined {
  const calendar = installation.calendars.get(event.calendarId);
  if (calendar?.type === 'blocked_time' || !event.loggedAt) return event.timeLogId;
  const shownFrom = Date.parse(event.loggedAt) + installation.settings.eventLogDelaySeconds * 1000;
  return world.now().getTime() >= shownFrom ? event.timeLogId : undefined;
}

export function eventShape(world: World, installation: Installation, event: CalendarEvent): object {
  const calendar = installation.calendars.get(event.calendarId);
  const isBlock = calendar?.type === 'blocked_time';
  const logId = shownLogId(world, installation, event);
  const timelog = logId === undefined ? null : { id: logId, type: 'timelogs' };
  const work = {
    project: event.projectId ? { id: event.projectId, type: 'projects' } : null,
    projectId: event.projectId ?? null,
    task: event.taskId ? { id: event.taskId, type: 'tasks' } : null,
    taskId: event.taskId ?? null,
  };
  return {
    id: eventIdText(event),
    summary: event.title,
    description: event.description,
    start: edgeShape(event, event.start, calendar),
    end: edgeShape(event, event.end, calendar),
    allDay: event.allDay,
    status: event.status,
    type: event.type,
    calendar: { id: calendar ? calendarId(calendar) : event.calendarId, type: 'calendars' },
    recurringEventId: event.recurringEventId ?? null,
    location: event.location,
    videoCallLink: event.videoCallLink,
    organizer: { user: { id: event.organizerId, type: 'users' } },
    attendees: event.attendees.map(({ userId, status }) => {
      const person = installation.people.get(userId);
      return {
        user: {
          user: { id: userId, type: 'users' },
          firstName: person?.firstName ?? '',
          lastName: person?.lastName ?? '',
          fullName: person ? `${person.firstName} ${person.lastName}` : '',
          email: person?.email ?? '',
          avatarUrl: person?.avatarUrl ?? '',
        },
        status,
        canEdit: userId === event.organizerId,
      };
    }),
    timelog,
    ...(isBlock ? { timeblock: { ...work, timelog } } : work),
  };
}

/** Each maker of calendars writes times in its own way. */
function edgeShape(
  { allDay, timeZone }: CalendarEvent,
  instant: string,
  calendar: Calendar | undefined,
): object {
  const date = instant.slice(0, 10);
  if (calendar?.type === 'outlook') {
    return { dateTime: allDay ? `${date}T00:00:00` : instant, timeZone };
  }
  if (allDay) return { date, timeZone };
  return {
    dateTime: calendar?.type === 'google' ? withOffset(instant, timeZone) : instant,
    timeZone,
  };
}
