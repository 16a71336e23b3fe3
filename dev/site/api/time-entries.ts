import type { SiteReply, SiteRoute } from '../routes';
import { instantOf, localDay, readDay } from '../world/local-time';
import type { Project, Task } from '../world/records';
import { notFound, refused } from './answers';
import { visibleProject } from './projects';
import { idOf, sent, textOf } from './queries';
import { api, type ApiRequest } from './routing';
import { visibleTask } from './tasks-classic';
import { approvalRefusal, targetRefusal } from './time-rules';

/** Logging time the classic way, on a task or on a project alone. */
export const timeEntryRoutes: SiteRoute[] = [
  api('POST', '/tasks/:id/time_entries.json', (request) => {
    const task = visibleTask(request);
    const project = request.installation.projects.get(task?.projectId);
    return task && project ? logTime(request, project, task) : notFound('Task');
  }),
  api('POST', '/projects/:id/time_entries.json', (request) => {
    const project = visibleProject(request);
    return project ? logTime(request, project) : notFound('Project');
  }),
];

function logTime(request: ApiRequest, project: Project, task?: Task): SiteReply {
  const { world, installation, person } = request;
  const entry = sent(request, 'time-entry');
  const owner = installation.people.get(idOf(entry['person-id'])) ?? person;
  if (owner.id !== person.id && !person.isAdministrator) {
    return refused(403, 'You are not allowed to log time for other people');
  }
  const minutes = (Number(entry.hours) || 0) * 60 + (Number(entry.minutes) || 0);
  if (minutes <= 0) return refused(422, 'A time log needs a duration');
  const date = readDay(entry.date) ?? localDay(world.now(), owner.timeZone);
  const time = textOf(entry.time);
  const timeLogged = instantOf(date, time || '00:00', owner.timeZone);
  const refusal = targetRefusal(project, task) ?? approvalRefusal(installation, owner, timeLogged);
  if (refusal) return refusal;

  const log = world.timeLogs.create(installation, owner, {
    projectId: project.id,
    taskId: task?.id,
    description: textOf(entry.description),
    minutes,
    timeLogged,
    hasStartTime: time !== '',
    isBillable: entry.isbillable === true || entry.isbillable === 'true',
    tagIds: [],
  });
  return {
    status: 201,
    headers: { id: String(log.id) },
    body: { STATUS: 'OK', timeLogId: String(log.id) },
  };
}
