import { pathSegment } from '@common/service/ids';
import type { ApiResult } from '@common/requests/records';
import type { AssigneeRef } from '@common/tasks/assignees';
import type { AccountClient } from '@shared/api/api-client';

/** The task that stands on the site, while the window isn't done with it yet. */
export interface CreatedTask {
  /** Of the account that the task was created on. */
  client: AccountClient;
  /** Null when the service didn't say it, and for a personal task. */
  taskId: number | null;
  /** As typed. */
  taskName: string;
  taskType: 'personal' | 'project';
  projectId: string;
  /** Where the subtasks go; empty: to the project. */
  tasklistId: string;
  parentAssignees: AssigneeRef[];
  attachmentsAllowed: boolean;
}

export interface CreatedAnswer {
  id?: unknown;
  affectedTasklistId?: unknown;
}

export type TaskReply = ApiResult<CreatedAnswer | null>;

/** The new task's id: from the answer's header, else the first one of its body. */
export function newTaskId({ id, response }: TaskReply): number | null {
  return wholeAboveZero(id) ?? wholeAboveZero(String(response?.id ?? '').split(',')[0]);
}

export function wholeAboveZero(value: unknown): number | null {
  const number = Number(value);
  return Number.isInteger(number) && number > 0 ? number : null;
}

export const tasksPathOf = (projectId: string, tasklistId: string): string =>
  tasklistId
    ? `/tasklists/${pathSegment(tasklistId)}/tasks.json`
    : `/projects/${pathSegment(projectId)}/tasks.json`;
