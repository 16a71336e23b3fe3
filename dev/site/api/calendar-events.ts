import type { SiteReply, SiteRoute } from '../routes';
import { instantOf, readDay } from '../world/local-time';
import type { Calendar, CalendarEvent, TimeLog } from '../world/records';
import { created, DONE, notFound, refused } from './answers';
import { ownCalendar } from './calendars';
import { eventIdText, eventOfId, eventShape } from './event-shape';
import { idOf, idsOf, sent, textOf } from './queries';
import { api, type ApiRequest } from './routing';
import { timeLogShape } from './shapes';
import { approvalRefusal, logRefusal, targetRefusal } from './time-rules';

const EVENTS = '/projects/api/v3/calendars/:calendar/events';

/** Changes of events and time blocks, and logging their time. */
export const calendarEventRoutes: SiteRoute[] = [
  api('POST', `${EVENTS}.json`, createEvent),
  api('PATCH', `${EVENTS}/:event.json`, (request) =>
    withEvent(request, (event) => editEvent(request, event)),
  ),
  api('DELETE', `${EVENTS}/:event.json`, (request) =>
    withEvent(request, (event) => {
      const refusal = loggedRefusal(request, event);
      if (refusal) return refusal;
      request.world.calendars.removeEvent(request.installation, event);
      return DONE;
    }),
  ),
  api('POST', `${EVENTS}/:event/timeblock/time.json`, (request) =>
    withEvent(request, (event) => logTimeBlock(request, event)),
  ),
  api('POST', `${EVENTS}/:event/time.json`, (request) =>
    withEvent(request, (event) => logEvent(request, event)),
  ),
];

function withEvent(request: ApiRequest, answer: (event: CalendarEvent) => SiteReply): SiteReply {
  const calendar = ownCalendar(request);
  const event = eventOfId(request.installation, request.params.event ?? '');
  const isThere = calendar && event && event.status !== 'deleted';
  // "primary" names whichever calendar the event is in.
  const isInside = request.params.calendar === 'primary' || event?.calendarId === calendar?.id;
  return isThere && isInside ? answer(event) : notFound('Event');
}

function createEvent(request: ApiRequest): SiteReply {
  const { world, installation } = request;
  const calendar: Calendar | undefined = ownCalendar(request);
  if (!calendar) return notFound('Calendar');
  const fields = eventFields(request);
  const { start, end } = fields;
  if (!start || !end || end <= start) return refused(422, 'An event needs a start and a later end');
  if (calendar.type === 'blocked_time') {
    const project = installation.projects.get(fields.projectId);
    if (!project) return refused(422, 'A time block needs a project');
  }
  const event = world.calendars.createEvent(installation, calendar, { ...fields, start, end });
  return {
    ...created(event.id),
    body: { event: eventShape(world, installation, event) },
  };
}

function editEvent(request: ApiRequest, event: CalendarEvent): SiteReply {
  const { world, installation } = request;
  const fields = eventFields(request);
  const { start = event.start, end = event.end } = fields;
  if (end <= start) return refused(422, 'An event needs a start and a later end');
  const task = installation.tasks.get(fields.taskId);
  if (task && task.projectId !== fields.projectId) {
    return refused(422, 'The task is in another project');
  }
  const isMoved = start !== event.start || end !== event.end;
  const refusal = isMoved ? loggedRefusal(request, event, start) : undefined;
  if (refusal) return refusal;
  world.calendars.editEvent(installation, event, fields);
  return { body: { event: eventShape(world, installation, event) } };
}

/** Time that may not be changed, such as that of an approved day, holds its block where it is. */
function loggedRefusal(
  { installation, person }: ApiRequest,
  event: CalendarEvent,
  newStart = event.start,
): SiteReply | undefined {
  const log = installation.timeLogs.get(event.timeLogId);
  if (!log || log.deletedAt) return undefined;
  return logRefusal(installation, person, log) ?? approvalRefusal(installation, person, newStart);
}

/** Only what was sent: the rest of the event stays. */
function eventFields(request: ApiRequest): Partial<CalendarEvent> {
  const sentEvent = sent(request, 'event');
  const block = recordOf(sentEvent.timeblock);
  const start = recordOf(sentEvent.start);
  const end = recordOf(sentEvent.end);
  const fields: Partial<CalendarEvent> = {};
  const startInstant = instant(start?.dateTime);
  const endInstant = instant(end?.dateTime);
  if (startInstant) fields.start = startInstant;
  if (endInstant) fields.end = endInstant;
  if (start?.timeZone) fields.timeZone = textOf(start.timeZone);
  if (typeof sentEvent.allDay === 'boolean') fields.allDay = sentEvent.allDay;
  if (sentEvent.description !== undefined) fields.description = textOf(sentEvent.description);
  if (sentEvent.type === 'default' || sentEvent.type === 'ai') fields.type = sentEvent.type;
  if (block) {
    fields.projectId = idOf(block.projectId);
    fields.taskId = idOf(block.taskId);
    if (block.timelogId !== undefined) fields.timeLogId = idOf(block.timelogId);
  }
  return fields;
}

function recordOf(value: unknown): Record<string, unknown> | undefined {
  return typeof value === 'object' && value !== null
    ? (value as Record<string, unknown>)
    : undefined;
}

function instant(value: unknown): string | undefined {
  const at = Date.parse(textOf(value));
  return Number.isNaN(at) ? undefined : new Date(at).toISOString();
}

/** The service logs the block's own length, on the work that the block is for. */
function logTimeBlock(request: ApiRequest, event: CalendarEvent): SiteReply {
  const length = Date.parse(event.end) - Date.parse(event.start);
  return logWork(request, event, {
    projectId: event.projectId,
    taskId: event.taskId,
    description: event.description,
    minutes: Math.max(1, Math.round(length / 60_000)),
    timeLogged: event.start,
    isBillable: sent(request, 'timelog').isBillable === true,
    tagIds: [],
  });
}

function logEvent(request: ApiRequest, event: CalendarEvent): SiteReply {
  const fields = sent(request, 'timelog');
  const taskId = idOf(fields.taskId);
  const zone = fields.isUtc === true ? 'Etc/UTC' : request.person.timeZone;
  const date = readDay(fields.date);
  const minutes = Number(fields.minutes) || 0;
  if (!date || minutes <= 0) return refused(422, 'A time log needs a day and a duration');
  return logWork(request, event, {
    projectId: request.installation.tasks.get(taskId)?.projectId ?? idOf(fields.projectId),
    taskId,
    description: textOf(fields.description),
    minutes,
    timeLogged: instantOf(date, textOf(fields.time) || '00:00', zone),
    isBillable: fields.isBillable === true,
    tagIds: idsOf(fields.tagIds),
  });
}

type Work = Pick<
  TimeLog,
  'taskId' | 'description' | 'minutes' | 'timeLogged' | 'isBillable' | 'tagIds'
> & { projectId?: number };

function logWork(request: ApiRequest, event: CalendarEvent, work: Work): SiteReply {
  const { world, installation, person } = request;
  const project = installation.projects.get(work.projectId);
  const task = installation.tasks.get(work.taskId);
  if (!project || (work.taskId && (!task || task.status === 'deleted'))) return notFound('Task');
  if (event.timeLogId) return refused(409, 'The time of this event was logged before');
  const refusal =
    targetRefusal(project, task) ?? approvalRefusal(installation, person, work.timeLogged);
  if (refusal) return refusal;
  const log = world.timeLogs.create(installation, person, {
    ...work,
    projectId: project.id,
    hasStartTime: true,
  });
  world.calendars.linkLog(installation, event, log);
  return {
    status: 201,
    headers: { id: String(log.id) },
    body: { timelog: timeLogShape(log, person.timeZone), eventId: eventIdText(event) },
  };
}
