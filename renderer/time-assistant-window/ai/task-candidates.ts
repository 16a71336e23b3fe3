import { canLogTimeOn } from '@common/projects/logging-problem';
import { projectDisplayName } from '@common/projects/projects-page';
import { isIdSet, type ServiceId } from '@common/service/ids';
import type { ServiceTask } from '@common/tasks/records';
import { taskListRequest } from '@common/tasks/task-list-request';
import { addDays, startOfDay } from '@common/time/days';
import { checkLogTargets } from '@common/time-logging/check-log-targets';
import { TIMELOGS_PATH } from '@common/time-logging/existing-timelogs';
import type { ReadService } from '@common/time-logging/target-reads';
import { isBlocking } from '@common/time-logging/target-problems';
import {
  projectOf,
  recordOf,
  taskOf,
  type DayTimelogItem,
  type DayTimelogsAnswer,
  type IncludedWithTimelogs,
} from '../window/day-timelogs';
import type { TaskCandidate } from './suggest-task-prompt';

const MOST_CANDIDATES = 40;
/** Of the tasks with recent time that come before the open ones. */
const MOST_RECENT = 25;
const RECENT_DAYS = 14;
const RECENT_PAGE_SIZE = 100;
const OPEN_PAGE_SIZE = 60;
/** Longer than before a log: nobody has entered anything yet. */
const CHECK_LIMIT_MS = 6000;

interface KnownTask extends TaskCandidate {
  canLogTime: boolean;
}

interface TaskReads {
  /** Reads for the account whose tasks they are. */
  read: ReadService;
  userId: ServiceId | null | undefined;
  now?: number;
}

/** The person's tasks that take time: those with recent time first. Reads that fail find none. */
export async function loadTaskCandidates({
  read,
  userId,
  now = Date.now(),
}: TaskReads): Promise<TaskCandidate[]> {
  if (!isIdSet(userId)) return [];
  const [recent, open] = await Promise.all([
    readRecentTasks(read, userId, now).catch(() => []),
    readOpenTasks(read, userId).catch(() => []),
  ]);
  const tasks = new Map<string, KnownTask>();
  for (const task of [...recent.slice(0, MOST_RECENT), ...open, ...recent.slice(MOST_RECENT)]) {
    if (tasks.size === MOST_CANDIDATES) break;
    if (task.projectId && !tasks.has(task.id)) tasks.set(task.id, task);
  }
  const allowed = [...tasks.values()].filter(({ canLogTime }) => canLogTime);
  const usable = await withoutProblems(allowed, read);
  return usable.map(({ id, name, project, projectId }) => ({ id, name, project, projectId }));
}

async function withoutProblems(tasks: KnownTask[], read: ReadService): Promise<KnownTask[]> {
  const targets = tasks.map(({ id }) => ({ taskId: id }));
  const { problems } = await checkLogTargets(targets, read, CHECK_LIMIT_MS);
  return tasks.filter((_task, place) => {
    const problem = problems[place];
    return !problem || !(isBlocking(problem) || problem.code === 'task-completed');
  });
}

/** Those with the most time logs first, then those with the latest. */
async function readRecentTasks(
  read: ReadService,
  userId: ServiceId,
  now: number,
): Promise<KnownTask[]> {
  const answer = await read<DayTimelogsAnswer>(TIMELOGS_PATH, {
    startDate: startOfDay(addDays(new Date(now), -RECENT_DAYS)).toISOString(),
    endDate: new Date(now).toISOString(),
    assignedToUserIds: `${userId}`,
    include: 'projects,projects.companies,tasks',
    useFallbackMethod: 'true',
    orderBy: 'date',
    orderMode: 'desc',
    pageSize: `${RECENT_PAGE_SIZE}`,
    page: '1',
  });
  const used = new Map<string, { task: KnownTask; count: number; lastAt: number }>();
  for (const timelog of answer?.timelogs ?? []) {
    const task = loggedTask(timelog, answer?.included ?? {});
    if (!task) continue;
    const before = used.get(task.id);
    const loggedAt = Date.parse(timelog.timeLogged || timelog.date || '') || 0;
    used.set(task.id, {
      task: before?.task ?? task,
      count: (before?.count ?? 0) + 1,
      lastAt: Math.max(before?.lastAt ?? 0, loggedAt),
    });
  }
  return [...used.values()]
    .sort((one, other) => other.count - one.count || other.lastAt - one.lastAt)
    .map(({ task }) => task);
}

function loggedTask(timelog: DayTimelogItem, included: IncludedWithTimelogs): KnownTask | null {
  const task = taskOf(timelog, included);
  if (!task?.name) return null;
  const { id = '', name = '', company = null } = projectOf(timelog, included) ?? {};
  return {
    id: `${task.id}`,
    name: task.name,
    project: name && projectDisplayName({ name, company }),
    projectId: `${id}`,
    canLogTime: canLogTimeOn(recordOf(included.tasks, task.id)),
  };
}

async function readOpenTasks(read: ReadService, userId: ServiceId): Promise<KnownTask[]> {
  const { path, query } = taskListRequest({ source: 'mine' }, userId);
  const answer = await read<{ 'todo-items'?: ServiceTask[] }>(path, {
    ...query,
    pageSize: `${OPEN_PAGE_SIZE}`,
  });
  return (answer?.['todo-items'] ?? [])
    .filter(({ id, content, completed }) => isIdSet(id) && content && !completed)
    .map((task) => ({
      id: `${task.id}`,
      name: task.content,
      project: projectNameOf(task),
      projectId: isIdSet(task['project-id']) ? `${task['project-id']}` : '',
      canLogTime: canLogTimeOn(task),
    }));
}

/** With its company; empty for a task that doesn't name it. */
export function projectNameOf({
  'project-name': name = '',
  'company-name': company,
}: ServiceTask): string {
  return name && projectDisplayName({ name, company: company ? { name: company } : null });
}
