import type { TimerRecord } from '../timers/records';
import type { ServiceTask } from './records';

type TaskFields = Pick<
  TimerRecord,
  'name' | 'task' | 'taskId' | 'project' | 'projectId' | 'tasklist' | 'tasklistId' | 'company'
>;

/** What a timer knows of its task. */
export function timerFieldsOf(task: ServiceTask): TaskFields {
  return {
    name: task.content ?? '',
    task: task.content ?? '',
    taskId: task.id ?? null,
    project: task['project-name'] ?? '',
    projectId: task['project-id'] ?? null,
    tasklist: task['todo-list-name'] ?? '',
    tasklistId: task['todo-list-id'] ?? null,
    company: task['company-name'] ?? '',
  };
}

export function estimateMinutesOf(task: ServiceTask): number {
  return Number.parseInt(String(task['estimated-minutes']), 10) || 0;
}
