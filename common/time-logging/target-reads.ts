import { PROJECT_LOGGING_FIELDS, withProjectPermissions } from '../projects/logging-problem';
import type { LoggableProject } from '../projects/records';
import { isIdSet, type ServiceId } from '../service/ids';
import { isRecord } from '../values/is-record';
import type { TargetProject, TargetTask, TargetTasklist, TaskPermissions } from './records';

/** Reads a path below the account's API endpoint. */
export type ReadService = <Answer>(
  path: string,
  query: Record<string, string>,
) => Promise<Answer | null>;

/** What one read told, by id as text. */
export interface TargetFindings {
  tasks?: Map<string, TargetTask>;
  projects?: Map<string, TargetProject>;
  taskPermissions?: Map<string, TaskPermissions>;
}

export const TARGET_CHECK_RULES = {
  checkTimeoutMs: 2500,
  /** The records of one read, and so the ids that it asks for. */
  pageSize: 250,
};

const TASKS_PATH = 'projects/api/v3/tasks.json';

/** A list, or the same records keyed by their ids. */
type ServiceList<Item> = Item[] | Record<string, Item>;
type PermissionsById = Record<string, LoggableProject['permissions']>;

interface TasksAnswer {
  tasks?: ServiceList<TargetTask>;
  included?: {
    projects?: ServiceList<TargetProject>;
    tasklists?: ServiceList<TargetTasklist>;
    projectPermissions?: PermissionsById;
  };
}

interface ProjectsAnswer {
  projects?: ServiceList<TargetProject>;
  meta?: { permissions?: PermissionsById };
}

export async function readTasks(ids: string, read: ReadService): Promise<TargetFindings> {
  const answer = await read<TasksAnswer>(TASKS_PATH, {
    ids,
    includeCompletedTasks: 'true',
    pageSize: `${TARGET_CHECK_RULES.pageSize}`,
    'fields[tasks]': 'id,status,projectId',
    include: 'projects',
  });
  if (!answer?.tasks) throw new Error('Unexpected task response');
  return { tasks: byId(answer.tasks), projects: byId(answer.included?.projects) };
}

export async function readTaskPermissions(ids: string, read: ReadService): Promise<TargetFindings> {
  const answer = await read<TasksAnswer>(TASKS_PATH, {
    ids,
    includeCompletedTasks: 'true',
    pageSize: `${TARGET_CHECK_RULES.pageSize}`,
    include: 'tasklists,projects,projects.permissions',
    'fields[projects]': `id,${PROJECT_LOGGING_FIELDS}`,
  });
  if (!answer?.tasks) throw new Error('Unexpected task permissions response');
  const { included } = answer;
  const tasklists = byId(included?.tasklists);
  const projects = byId(included?.projects);
  const taskPermissions = new Map<string, TaskPermissions>();
  for (const [id, task] of byId(answer.tasks)) {
    const tasklist = tasklists.get(String(idOr(task.tasklistId, task.tasklist?.id))) ?? null;
    const project = projects.get(String(idOr(task.projectId, tasklist?.projectId)));
    taskPermissions.set(id, {
      task,
      tasklist,
      project: project ? withProjectPermissions(project, included?.projectPermissions) : null,
    });
  }
  return { taskPermissions };
}

export async function readProjects(ids: string, read: ReadService): Promise<TargetFindings> {
  const answer = await read<ProjectsAnswer>('projects/api/v3/projects.json', {
    projectIds: ids,
    includeArchivedProjects: 'true',
    includeProjectUserInfo: 'true',
    pageSize: `${TARGET_CHECK_RULES.pageSize}`,
  });
  if (!answer?.projects) throw new Error('Unexpected project response');
  const projects = byId(answer.projects);
  for (const [id, project] of projects) {
    projects.set(id, withProjectPermissions(project, answer.meta?.permissions));
  }
  return { projects };
}

const idOr = (id: ServiceId | null | undefined, other: ServiceId | null | undefined) =>
  isIdSet(id) ? id : other;

function byId<Item extends { id: ServiceId }>(
  list: ServiceList<Item> | null | undefined,
): Map<string, Item> {
  const items = Array.isArray(list)
    ? list
    : Object.entries(list ?? {}).map(([id, item]) => Object.assign({ id }, item));
  return new Map(items.filter(isRecord).map((item) => [String(item.id), item]));
}
