import type { ServiceId } from '../service/ids';
import type { LoggableProject, LoggableTask } from './records';

export type ProjectLogProblem = 'project-inactive' | 'project-time-off' | 'project-no-permission';
export type LogProblem = ProjectLogProblem | 'task-no-permission';

export const LOG_PROBLEM_TEXTS: Record<LogProblem, string> = {
  'project-inactive': "This project isn't active",
  'project-time-off': 'Time tracking is off in this project',
  'project-no-permission': "You can't log time in this project",
  'task-no-permission': "You can't log time on this task",
};

/** The fields to ask the service for, besides the permissions, so that the project's rule can tell. */
export const PROJECT_LOGGING_FIELDS = 'status,activePages';

export function projectLogProblem(
  project: LoggableProject | null | undefined,
): ProjectLogProblem | null {
  if (project?.status && project.status !== 'active') return 'project-inactive';
  if (project?.activePages?.time === false) return 'project-time-off';
  if (project?.permissions?.addTime === false) return 'project-no-permission';
  return null;
}

/** The user's right on the task itself; unknown counts as allowed. */
export function canLogTimeOn(task: LoggableTask | null | undefined): boolean {
  return (task?.userPermissions?.canLogTime ?? task?.canLogTime) !== false;
}

export function taskLoggingProblem(
  task: LoggableTask | null | undefined,
  project: LoggableProject | null | undefined,
): LogProblem | null {
  return projectLogProblem(project) ?? (canLogTimeOn(task) ? null : 'task-no-permission');
}

type PermissionsById = Readonly<Record<string, LoggableProject['permissions']>>;
type KnownProject = LoggableProject & { id: ServiceId };

/** Lays what the answer says of the user's rights over the project's own permissions. */
export function withProjectPermissions<Project extends KnownProject>(
  project: Project,
  permissionsById: PermissionsById | null | undefined,
): Project {
  const permissions = permissionsById?.[project.id];
  if (!permissions) return project;
  return { ...project, permissions: { ...project.permissions, ...permissions } };
}

/** The projects that take time, and the ids (as text) of the others. */
export function splitLoggableProjects<Project extends KnownProject>(
  projects: readonly Project[],
  meta: { permissions?: PermissionsById | null } | null | undefined,
): { allowed: Project[]; blockedIds: Set<string> } {
  const known = projects.map((project) => withProjectPermissions(project, meta?.permissions));
  return {
    allowed: known.filter((project) => !projectLogProblem(project)),
    blockedIds: new Set(known.filter(projectLogProblem).map(({ id }) => String(id))),
  };
}
