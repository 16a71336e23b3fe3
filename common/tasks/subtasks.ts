import type { AssigneeRef } from './assignees';
import type { CustomFieldValues } from './custom-field-values';
import type { TaskPriority } from './priorities';
import type { TaskTag } from './tags';
import type { TaskDates } from './task-dates';

/** The most that a new task takes. */
export const MAX_SUBTASKS = 50;

type SubtaskStatus = 'draft' | 'pending' | 'creating' | 'created' | 'failed' | 'uncertain';

/** A subtask that is being written, and later what became of it. */
export interface SubtaskDraft extends TaskDates {
  /** Tells the rows of a page apart. */
  key: string;
  content: string;
  status: SubtaskStatus;
  taskId: number | null;
  /** Shown below a failed or uncertain row. */
  error: string;
  /** It failed because sending stopped before its turn. */
  notSent?: boolean;
  /** Never "anyone"; without people the subtask takes those of its task. */
  assignees: AssigneeRef[];
  priority: TaskPriority;
  tags: TaskTag[];
  note: string;
  /** Minutes. */
  estimatedTime: number;
  customFieldValues: CustomFieldValues;
}

let rowCount = 0;

export function newSubtaskDraft(content = '', overrides: Partial<SubtaskDraft> = {}): SubtaskDraft {
  rowCount += 1;
  return {
    key: `subtask-${Date.now().toString(36)}-${rowCount}`,
    content,
    status: 'draft',
    taskId: null,
    error: '',
    assignees: [],
    startDate: '',
    dueDate: '',
    priority: '',
    tags: [],
    note: '',
    estimatedTime: 0,
    customFieldValues: {},
    ...overrides,
  };
}

/** The rows that are counted, checked and sent. */
export function rowsInPlay(rows: readonly SubtaskDraft[]): SubtaskDraft[] {
  return rows.filter(({ content }) => content.trim()).slice(0, MAX_SUBTASKS);
}

/** What people write before the points of a list, each at most once and in this order. */
const MARKS = [/^\s+/, /^[-*•–]\s+/, /^(?:\[[ xX]?\]|[☐☑☒])\s+/, /^\d{1,3}[.)]\s+/];

/** One name for each line of a pasted list. */
export function splitPastedLines(text: string): string[] {
  return text
    .split(/\r\n|\r|\n/)
    .map((line) => MARKS.reduce((rest, mark) => rest.replace(mark, ''), line).trim())
    .filter(Boolean);
}
