import { rowsInPlay } from '@common/tasks/subtasks';
import type { TaskForm } from './task-form';

const counted = (count: number, one: string, more: string): string =>
  count ? `${count} ${count === 1 ? one : more}` : '';

/** What the form holds and a personal task can't take with it, as a sentence; empty for nothing. */
export function leftOutNotice(form: TaskForm, fileCount: number): string {
  if (form.taskType !== 'personal') return '';
  const subtasks = rowsInPlay(form.subtasks).length;
  const parts = [counted(subtasks, 'subtask', 'subtasks'), counted(fileCount, 'file', 'files')];
  const what = parts.filter(Boolean).join(' and ');
  if (!what) return '';
  return `Personal tasks can't have subtasks or files, so your ${what} won't go with this one.`;
}
