import { isIdSet } from '@common/service/ids';
import { PRESETS } from '@common/tasks/task-presets';
import type { LoadedTasks } from './task-answer';
import type { TaskListWish } from '@common/tasks/task-list-request';

/** Why the list is empty. */
export function emptyText({ source, projectId, search, preset }: TaskListWish): string {
  if (source === 'project' && !isIdSet(projectId)) return 'Choose a project to list its tasks.';
  if (search.trim()) return 'No tasks match your search.';
  const label = PRESETS.find(({ key }) => key === preset)?.label;
  if (label) return `No ${label.toLowerCase()} tasks.`;
  return source === 'mine'
    ? 'No open tasks are assigned to you.'
    : 'This project has no open tasks.';
}

export function cappedNote({ hasMorePages, total, tasks }: LoadedTasks): string | null {
  if (!hasMorePages) return null;
  const count = tasks.length;
  const shown =
    total !== null && total > count
      ? `Showing ${count} of ${total} tasks.`
      : `Showing the first ${count} tasks.`;
  return `${shown} Search or choose a preset to narrow them.`;
}
