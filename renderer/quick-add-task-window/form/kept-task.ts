import { isRecord } from '@common/values/is-record';
import type { CreatedTask } from '../creation/created-task';
import type { TaskForm, TemplateValues } from './task-form';

/** A task in progress, as the next window finds it when the app ended meanwhile. */
export interface KeptTask {
  accountUuid: string | null;
  form: TaskForm;
  templateValues: TemplateValues;
  isNotifyTouched: boolean;
  /** It was on its way to the service, or is one that may have arrived. */
  isUncertain: boolean;
  /** It stands, and some of its subtasks don't. */
  createdTask: Omit<CreatedTask, 'client'> | null;
  /** Their uploads end with the app. */
  fileNames: string[];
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

/** Null for a text that holds no task. */
export function readKeptTask(text: string | null): KeptTask | null {
  try {
    const kept: unknown = JSON.parse(text ?? 'null', (_key, value: unknown) =>
      isStoredDate(value) ? new Date(value.dateValue) : value,
    );
    return isRecord(kept) && isRecord(kept.form) ? (kept as unknown as KeptTask) : null;
  } catch {
    return null;
  }
}
