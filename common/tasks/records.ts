import type { ServiceId } from '../service/ids';
import type { TaskPriority } from './priorities';

/** What Select Task is opened with. */
export interface SelectTaskRequest {
  accountUuid?: string | null;
  projectId?: ServiceId | null;
  /** Words that describe the wanted task. */
  searchText?: string;
}

/** A task as the service's version-1 reads give it, field names as it spells them. */
export interface ServiceTask {
  id: ServiceId;
  content: string;
  order?: number;
  completed?: boolean;
  'project-id'?: ServiceId;
  'project-name'?: string;
  'todo-list-id'?: ServiceId;
  'todo-list-name'?: string;
  'company-name'?: string;
  'estimated-minutes'?: number | string | null;
  /** "YYYYMMDD", empty when unset. */
  'start-date'?: string;
  'due-date'?: string;
  canLogTime?: boolean;
  userPermissions?: { canLogTime?: boolean };
}

/** The task that Select Task hands back to the window that opened it. */
export interface SelectedTask extends ServiceTask {
  accountUuid?: string | null;
  /** "YYYY-MM-DD", empty when unset. */
  startDate?: string;
  dueDate?: string;
  estimatedTime?: string;
  /** Why time can't be logged on the task; empty on every task that is handed back. */
  logTimeBlocked?: string;
}

/** A task name and subtask lines for Quick Add Task. */
export interface QuickAddDraft {
  taskName: string;
  subtasks: string[];
  /** Whose task it becomes; the window's current account when absent. */
  accountUuid?: string;
}

/** Where another window wants a new task. */
export interface WantedTaskPlace {
  projectId: ServiceId | null;
  accountUuid: string | null;
}

/** What Quick Add Task is opened with: a project, or a draft from the notepad. */
export type QuickAddTaskWindowData = WantedTaskPlace | QuickAddDraft;

/** Tells the window that opened Quick Add Task which task it created. */
export interface TaskCreatedEvent {
  id: number;
  accountUuid: string;
}

/** What the AI read out of a text; a field that the text doesn't name is empty. */
export interface TaskFill {
  name: string;
  description: string;
  priority: TaskPriority;
  /** "YYYY-MM-DD". */
  dueDate: string;
  subtasks: string[];
}
