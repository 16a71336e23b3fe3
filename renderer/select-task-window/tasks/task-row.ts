import { LOG_PROBLEM_TEXTS, taskLoggingProblem } from '@common/projects/logging-problem';
import type { LoggableProject } from '@common/projects/records';
import { formatEstimate } from '@common/tasks/estimate';
import type { SelectedTask, ServiceTask } from '@common/tasks/records';

/** A task with what the list shows of it. */
export type TaskRow = ServiceTask &
  Required<Pick<SelectedTask, 'startDate' | 'dueDate' | 'estimatedTime' | 'logTimeBlocked'>>;

/** "20260105" as "2026-01-05"; empty for anything else. */
export function dayTextOf(date: unknown): string {
  const [, year, month, day] = /^(\d{4})(\d{2})(\d{2})$/.exec(String(date ?? '')) ?? [];
  return year ? `${year}-${month}-${day}` : '';
}

export function normalizeTaskRow(task: ServiceTask, project?: LoggableProject | null): TaskRow {
  const problem = taskLoggingProblem(task, project);
  return {
    ...task,
    startDate: dayTextOf(task['start-date']),
    dueDate: dayTextOf(task['due-date']),
    estimatedTime: formatEstimate(task['estimated-minutes']),
    logTimeBlocked: problem ? LOG_PROBLEM_TEXTS[problem] : '',
  };
}
