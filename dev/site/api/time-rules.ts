import type { SiteReply } from '../routes';
import { localDay } from '../world/local-time';
import type { Installation, Person, Project, Task, TimeLog } from '../world/records';
import { canLogTimeIn } from './access';
import { notFound, refused } from './answers';
import type { ApiRequest } from './routing';

/* Why the service turns down a change of somebody's time; undefined = nothing speaks against it. */

export function targetRefusal(project: Project, task: Task | undefined): SiteReply | undefined {
  if (project.status === 'completed') return refused(409, 'The project is completed');
  if (project.status !== 'active') return refused(409, 'The project is archived');
  if (task?.status === 'completed') return refused(409, 'The task is completed');
  if (!canLogTimeIn(project))
    return refused(403, 'You are not allowed to log time in this project');
  if (task && !task.canLogTime) return refused(403, 'You are not allowed to log time on this task');
  if (!task && project.timelogRequiresTask) return refused(422, 'Time here needs a task');
  return undefined;
}

export function approvalRefusal(
  installation: Installation,
  owner: Person,
  instant: string,
): SiteReply | undefined {
  const date = localDay(instant, owner.timeZone);
  const approval = installation.approvals.find(
    (one) => one.userId === owner.id && one.date === date && one.status === 'approved',
  );
  return approval && refused(400, 'The time of this day has been approved');
}

export function logRefusal(
  installation: Installation,
  person: Person,
  log: TimeLog,
): SiteReply | undefined {
  if (log.userId !== person.id && !person.isAdministrator) {
    return refused(403, "You are not allowed to change other people's time");
  }
  if (log.invoiceId) return refused(403, 'You are not allowed to change invoiced time');
  const owner = installation.people.get(log.userId) ?? person;
  return approvalRefusal(installation, owner, log.timeLogged);
}

/** The time entry in the path, when the person may change it. */
export function withOwnLog(
  { installation, person, params }: ApiRequest,
  answer: (log: TimeLog) => SiteReply,
): SiteReply {
  const log = installation.timeLogs.get(params.id);
  if (!log || log.deletedAt) return notFound('Time log');
  return logRefusal(installation, person, log) ?? answer(log);
}
