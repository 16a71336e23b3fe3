import {
  taskLoggingProblem,
  projectLogProblem,
  type LogProblem,
} from '../projects/logging-problem';
import { isIdSet, type ServiceId } from '../service/ids';
import type {
  TargetIds,
  TargetLookup,
  TargetProblemCode,
  TargetProject,
  TargetTask,
} from './records';

const CODES: Record<LogProblem, TargetProblemCode> = {
  'project-inactive': 'project-archived',
  'project-time-off': 'project-time-off',
  'project-no-permission': 'no-permission',
  'task-no-permission': 'task-no-permission',
};

/** Why a target can't take time, as far as the service said. What it didn't answer is no problem. */
export function judgeTarget(
  { taskId, projectId }: TargetIds,
  lookup: TargetLookup,
): TargetProblemCode | null {
  if (isIdSet(taskId)) return judgeTask(String(taskId), lookup);
  return isIdSet(projectId) ? judgeProject(lookup.projects?.get(String(projectId))) : null;
}

function judgeTask(
  taskId: string,
  { tasks, projects, taskPermissions }: TargetLookup,
): TargetProblemCode | null {
  if (!tasks) return null;
  const task = tasks.get(taskId);
  if (!task) return 'task-missing';
  const project = projects?.get(String(projectIdOf(task)));
  if (projectState(project) === 'archived') return 'project-archived';
  const known = taskPermissions?.get(taskId);
  const problem = known && taskLoggingProblem(known.task, withoutCompletion(known.project));
  if (problem) return CODES[problem];
  if (isCompleted(task.status) || task.completed === true) return 'task-completed';
  return projectState(project) === 'completed' ? 'project-completed' : null;
}

function judgeProject(project: TargetProject | undefined): TargetProblemCode | null {
  if (!project) return null;
  const state = projectState(project);
  if (state === 'archived') return 'project-archived';
  const problem = projectLogProblem(withoutCompletion(project));
  if (problem) return CODES[problem];
  return state === 'completed' ? 'project-completed' : null;
}

function projectState(project: TargetProject | null | undefined): 'archived' | 'completed' | null {
  if (!project) return null;
  const { isArchived, archived, deleted, status, subStatus } = project;
  const isGone = isArchived === true || archived === true || deleted === true;
  if (isGone || /^(?:archived|deleted)$/i.test(status ?? '')) return 'archived';
  const isDone = project.isCompleted === true || project.completed === true;
  return isDone || isCompleted(status) || isCompleted(subStatus) ? 'completed' : null;
}

const isCompleted = (status: string | null | undefined) => /^completed$/i.test(status ?? '');

/** The kit's rule takes a completed project for an inactive one, which would block the log. */
function withoutCompletion(project: TargetProject | null): TargetProject | null {
  return project && projectState(project) === 'completed' ? { ...project, status: null } : project;
}

function projectIdOf({ projectId, project }: TargetTask): ServiceId | undefined {
  return isIdSet(projectId) ? projectId : project?.id;
}
