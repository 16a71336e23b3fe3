import { splitPastedLines } from '@common/tasks/subtasks';

/** The name and the subtasks of a task that is pasted as several lines; empty for any other text. */
export function pastedTask(clipboard: DataTransfer): string[] {
  const [first, ...others] = splitPastedLines(clipboard.getData('text/plain'));
  if (first === undefined || !others.length) return [];
  // Columns of a spreadsheet come with tabs between them.
  return [first.replace(/\s+/g, ' '), ...others];
}
