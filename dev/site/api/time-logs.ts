import type { SiteReply, SiteRoute } from '../routes';
import { instantOf, localDay, readDay } from '../world/local-time';
import type { Person, TimeLog } from '../world/records';
import { DONE, notFound, refused } from './answers';
import { IncludedRecords } from './included';
import { pageOf } from './paging';
import { idOf, ids, sent, text, textOf } from './queries';
import { api, type ApiRequest } from './routing';
import { timeLogShape } from './shapes';
import { approvalRefusal, targetRefusal, withOwnLog } from './time-rules';

export const timeLogRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/time.json', timeLogList),
  api('GET', '/projects/api/v3/time/:id.json', (request) => {
    const log = request.installation.timeLogs.get(request.params.id);
    const { deletedTimeLogAnswer } = request.installation.settings;
    if (!log) return notFound('Time log');
    if (log.deletedAt && deletedTimeLogAnswer !== 'marked') {
      return refused(deletedTimeLogAnswer, 'Time log not found');
    }
    return { body: { timelog: timeLogShape(log, ownerOf(request, log).timeZone) } };
  }),
  api('PATCH', '/projects/api/v3/time/:id.json', (request) =>
    withOwnLog(request, (log) => editTimeLog(request, log)),
  ),
  api('DELETE', '/projects/api/v3/time/:id.json', (request) =>
    withOwnLog(request, (log) => {
      request.world.timeLogs.remove(request.installation, log);
      return DONE;
    }),
  ),
];

function ownerOf({ installation, person }: ApiRequest, log: TimeLog): Person {
  return installation.people.get(log.userId) ?? person;
}

function timeLogList(request: ApiRequest): SiteReply {
  const { installation } = request;
  const owners = ids(request, 'assignedToUserIds');
  const from = instantLimit(text(request, 'startDate'), -Infinity);
  const to = instantLimit(text(request, 'endDate'), Infinity);
  const direction = text(request, 'orderMode') === 'desc' ? -1 : 1;
  const found = installation.timeLogs
    .where((log) => {
      const at = Date.parse(log.timeLogged);
      return !log.deletedAt && at >= from && at <= to && (!owners || owners.includes(log.userId));
    })
    .sort((a, b) => direction * (a.timeLogged.localeCompare(b.timeLogged) || a.id - b.id));
  const { rows, page } = pageOf(request, found);
  const included = new IncludedRecords(request);
  for (const log of rows) {
    included.project(log.projectId).task(log.taskId).user(log.userId);
    for (const tagId of log.tagIds) included.tag(tagId);
  }
  return {
    body: {
      timelogs: rows.map((log) => timeLogShape(log, ownerOf(request, log).timeZone)),
      included: included.all(),
      meta: { page },
    },
  };
}

function instantLimit(value: string, fallback: number): number {
  const instant = Date.parse(value);
  return Number.isNaN(instant) ? fallback : instant;
}

function editTimeLog(request: ApiRequest, log: TimeLog): SiteReply {
  const { world, installation } = request;
  const owner = ownerOf(request, log);
  const fields = sent(request, 'timelog');
  const change: Partial<TimeLog> = {};
  if (fields.description !== undefined) change.description = textOf(fields.description);
  if (typeof fields.isBillable === 'boolean') change.isBillable = fields.isBillable;
  if (fields.hours !== undefined || fields.minutes !== undefined) {
    change.minutes = (Number(fields.hours) || 0) * 60 + (Number(fields.minutes) || 0);
    if (change.minutes <= 0) return refused(422, 'A time log needs a duration');
  }
  if (fields.date !== undefined || fields.time !== undefined) {
    const zone = fields.isUtc === true ? 'Etc/UTC' : owner.timeZone;
    const date = readDay(fields.date) ?? localDay(log.timeLogged, zone);
    change.timeLogged = instantOf(date, textOf(fields.time) || '00:00', zone);
    change.hasStartTime = fields.time !== undefined;
    const refusal = approvalRefusal(installation, owner, change.timeLogged);
    if (refusal) return refusal;
  }
  if (fields.projectId !== undefined || fields.taskId !== undefined) {
    const taskId = fields.taskId === undefined ? log.taskId : idOf(fields.taskId);
    const task = installation.tasks.get(taskId);
    const project = installation.projects.get(
      idOf(fields.projectId) ?? task?.projectId ?? log.projectId,
    );
    if (!project || (taskId && (!task || task.status === 'deleted'))) return notFound('Task');
    if (task && task.projectId !== project.id)
      return refused(422, 'The task is in another project');
    const refusal = targetRefusal(project, task);
    if (refusal) return refusal;
    change.projectId = project.id;
    change.taskId = taskId;
  }
  world.timeLogs.edit(installation, log, change);
  return { body: { timelog: timeLogShape(log, owner.timeZone) } };
}
