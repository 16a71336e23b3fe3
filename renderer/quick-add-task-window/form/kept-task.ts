import { priorityOf } from '@common/tasks/priorities';
import { newSubtaskDraft, type SubtaskDraft } from '@common/tasks/subtasks';
import { normalizeTag } from '@common/tasks/tags';
import { isLocalDay } from '@common/time/local-day';
import { isRecord } from '@common/values/is-record';
import { fittingFields } from '@shared/page/fitting-fields';
import { wholeAboveZero, type CreatedTask } from '../creation/created-task';
import {
  blankTemplateValues,
  emptyTaskForm,
  type TaskForm,
  type TemplateValues,
} from './task-form';

/** A task in progress, as the next window finds it when the app ended meanwhile. */
export interface KeptTask {
  accountUuid: string | null;
  form: TaskForm;
  /** As the window showed it; empty when the form has none. */
  projectName: string;
  templateValues: TemplateValues;
  isNotifyTouched: boolean;
  /** It was on its way to the service, or is one that may have arrived. */
  isUncertain: boolean;
  /** It stands, and some of its subtasks don't. */
  createdTask: Omit<CreatedTask, 'client'> | null;
  /** Their uploads end with the app. */
  fileNames: string[];
  /** Of the tasks that are to follow; further lines are their subtasks. */
  nextNames: string[];
}

/** JSON has no dates, which custom fields hold. */
interface StoredDate {
  dateValue: number;
}

const isStoredDate = (value: unknown): value is StoredDate =>
  isRecord(value) && typeof value.dateValue === 'number';

function withoutDates(this: Record<string, unknown>, key: string, value: unknown): unknown {
  const own = this[key];
  return own instanceof Date ? ({ dateValue: own.getTime() } satisfies StoredDate) : value;
}

export const keptTaskText = (task: KeptTask): string => JSON.stringify(task, withoutDates);

/** Null for a text that holds no task. Another version may have written it; what is answered is whole. */
export function readKeptTask(text: string | null): KeptTask | null {
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? 'null', (_key, value: unknown) =>
      isStoredDate(value) ? new Date(value.dateValue) : value,
    );
  } catch {
    return null;
  }
  if (!isRecord(stored) || !isRecord(stored.form)) return null;
  const kept = fitted<KeptTask>(
    {
      accountUuid: '',
      form: emptyTaskForm(),
      projectName: '',
      templateValues: blankTemplateValues(),
      isNotifyTouched: false,
      isUncertain: true,
      createdTask: null,
      fileNames: [],
      nextNames: [],
    },
    stored,
  );
  const { form, templateValues, createdTask, nextNames } = kept;
  return {
    ...kept,
    nextNames: nextNames.filter((name) => typeof name === 'string'),
    form: readForm(form),
    templateValues: withSoundFields(fitted(blankTemplateValues(), templateValues)),
    createdTask: createdTask && readCreatedTask(createdTask),
  };
}

/** The fresh fields, with the stored ones in their place that fit. */
const fitted = <Fields extends object>(fresh: Fields, stored: unknown): Fields => ({
  ...fresh,
  ...fittingFields(fresh, stored),
});

/** What the form, its template and its subtasks have in common. */
type CommonFields = Omit<TemplateValues, 'description' | 'estimatedTime'>;

function withSoundFields<Fields extends CommonFields>(fields: Fields): Fields {
  return {
    ...fields,
    startDate: dayOrNone(fields.startDate),
    dueDate: dayOrNone(fields.dueDate),
    priority: priorityOf(fields.priority),
    assignees: fields.assignees.filter(isAssignee),
    tags: fields.tags.map(normalizeTag).filter((tag) => tag !== null),
  };
}

const dayOrNone = (value: string): string => (isLocalDay(value.slice(0, 10)) ? value : '');

const isAssignee = (value: unknown): boolean =>
  isRecord(value) && ['number', 'string'].includes(typeof value.id);

function readForm(stored: unknown): TaskForm {
  const form = withSoundFields(fitted(emptyTaskForm(), stored));
  const taskType = form.taskType === 'personal' ? 'personal' : 'project';
  return { ...form, taskType, subtasks: form.subtasks.filter(isRecord).map(readRow) };
}

/** A row that doesn't say what became of it may have been sent. */
function readRow(stored: unknown): SubtaskDraft {
  const fresh = newSubtaskDraft('', { status: 'creating', notSent: false });
  return withSoundFields(fitted(fresh, stored));
}

function readCreatedTask(stored: NonNullable<KeptTask['createdTask']>): KeptTask['createdTask'] {
  const task = fitted<Omit<CreatedTask, 'client' | 'taskId'>>(
    {
      taskName: '',
      taskType: 'project',
      projectId: '',
      tasklistId: '',
      parentAssignees: [],
      attachmentsAllowed: false,
    },
    stored,
  );
  const parentAssignees = task.parentAssignees.filter(isAssignee);
  return { ...task, parentAssignees, taskId: wholeAboveZero(stored.taskId) };
}
