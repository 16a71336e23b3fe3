import type { AssigneeRef } from '@common/tasks/assignees';
import type { CustomFieldValues } from '@common/tasks/custom-field-values';
import type { TaskPriority } from '@common/tasks/priorities';
import type { SubtaskDraft } from '@common/tasks/subtasks';
import type { TaskTag } from '@common/tasks/tags';
import type { TaskDates } from '@common/tasks/task-dates';

/** The task that is being written. */
export interface TaskForm extends TaskDates {
  taskType: 'personal' | 'project';
  name: string;
  /** Markdown. */
  description: string;
  /** Minutes; 0 for none. */
  estimatedTime: number;
  priority: TaskPriority;
  /** As text, empty for none, like the task list. */
  projectId: string;
  tasklistId: string;
  assignees: AssigneeRef[];
  tags: TaskTag[];
  /** By email. */
  notify: boolean;
  customFieldValues: CustomFieldValues;
  subtasks: SubtaskDraft[];
}

export function emptyTaskForm(): TaskForm {
  return {
    taskType: 'personal',
    name: '',
    projectId: '',
    tasklistId: '',
    notify: false,
    customFieldValues: {},
    subtasks: [],
    ...blankTemplateValues(),
  };
}

/** What the template of a task list can fill in. */
export type TemplateValues = Pick<
  TaskForm,
  'description' | 'startDate' | 'dueDate' | 'estimatedTime' | 'priority' | 'assignees' | 'tags'
>;

export const blankTemplateValues = (): TemplateValues => ({
  description: '',
  startDate: '',
  dueDate: '',
  estimatedTime: 0,
  priority: '',
  assignees: [],
  tags: [],
});
