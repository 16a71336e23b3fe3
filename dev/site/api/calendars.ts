import type { SiteReply, SiteRoute } from '../routes';
import { addDays, instantOf } from '../world/local-time';
import type { Calendar, CalendarType } from '../world/records';
import { created, notFound, refused } from './answers';
import { calendarId, calendarShape, eventShape, shownLogId } from './event-shape';
import { IncludedRecords } from './included';
import { pageOf } from './paging';
import { isOn, sent, text, textOf } from './queries';
import { api, type ApiRequest } from './routing';

const CALENDAR_TYPES: readonly string[] = ['google', 'outlook', 'blocked_time'];

export const calendarRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/calendars.json', (request) => {
    const type = text(request, 'calendarType');
    const own = request.installation.calendars.where(
      (one) => one.userId === request.person.id && (!type || one.type === type),
    );
    const { rows, page } = pageOf(request, own);
    return { body: { calendars: rows.map(calendarShape), included: {}, meta: { page } } };
  }),
  api('POST', '/projects/api/v3/calendars.json', (request) => {
    const { name, type } = sent(request, 'calendar');
    if (!isCalendarType(type)) return refused(422, 'This type of calendar is unknown');
    const calendar = request.world.calendars.createCalendar(request.installation, request.person, {
      type,
      name: textOf(name) || type,
    });
    return { ...created(calendar.id), body: { calendar: calendarShape(calendar) } };
  }),
  api('GET', '/projects/api/v3/calendars/:calendar/events.json', eventList),
];

function isCalendarType(value: unknown): value is CalendarType {
  return typeof value === 'string' && CALENDAR_TYPES.includes(value);
}

/** The person's calendar in the path; "primary" is the first connected one. */
export function ownCalendar({ installation, person, params }: ApiRequest): Calendar | undefined {
  if (params.calendar === 'primary') {
    return installation.calendars.find(
      (one) => one.userId === person.id && one.type !== 'blocked_time',
    );
  }
  return installation.calendars.find(
    (one) => one.userId === person.id && String(calendarId(one)) === params.calendar,
  );
}

function eventList(request: ApiRequest): SiteReply {
  const { world, installation, person } = request;
  const calendar = ownCalendar(request);
  if (!calendar) return notFound('Calendar');
  const from = text(request, 'startedAfterDate').slice(0, 10) || '0001-01-01';
  const to = text(request, 'endedBeforeDate').slice(0, 10) || '9999-12-30';
  // Both days count whole, as the person sees them.
  const start = instantOf(from, '00:00', person.timeZone);
  const end = instantOf(addDays(to, 1), '00:00', person.timeZone);
  const showsDeleted = isOn(request, 'showDeletedInstances');
  const events = installation.events
    .where(
      (event) =>
        event.calendarId === calendar.id &&
        event.end > start &&
        event.start < end &&
        (event.status !== 'deleted' || showsDeleted),
    )
    .sort((a, b) => a.start.localeCompare(b.start));

  const included = new IncludedRecords(request);
  for (const event of events) {
    included.user(event.organizerId).project(event.projectId).task(event.taskId);
    included.timeLog(shownLogId(world, installation, event));
    for (const { userId } of event.attendees) included.user(userId);
  }
  return {
    body: {
      events: events.map((event) => eventShape(world, installation, event)),
      included: included.all(),
    },
  };
}
