import type { ServiceTask } from '@common/tasks/records';
import { foldText } from '@common/values/fold-text';

/** What a load found. */
export interface LoadedTasks {
  tasks: ServiceTask[];
  /** The service has more tasks than it returned. */
  hasMorePages: boolean;
  total: number | null;
  /** The service applied the search, which also finds what the dialog can't see. */
  isSearched: boolean;
}

export const NO_TASKS: LoadedTasks = {
  tasks: [],
  hasMorePages: false,
  total: null,
  isSearched: false,
};

export function matchesSearch(task: ServiceTask, search: string): boolean {
  const wanted = foldText(search.trim());
  const texts = [task.content, task['project-name'], task['todo-list-name']];
  return !wanted || texts.some((text) => text && foldText(text).includes(wanted));
}

/**
 * Some lists of the service ignore the search: they answer as many tasks as without one, some of which
 * don't match. Then the dialog searches in what came.
 */
export function withSearchApplied(
  answer: Omit<LoadedTasks, 'isSearched'>,
  search: string,
  unsearchedTotal: number | null | undefined,
): LoadedTasks {
  const matching = answer.tasks.filter((task) => matchesSearch(task, search));
  const isIgnored =
    search !== '' &&
    answer.total !== null &&
    answer.total === unsearchedTotal &&
    matching.length < answer.tasks.length;
  return isIgnored
    ? { tasks: matching, total: matching.length, hasMorePages: false, isSearched: false }
    : { ...answer, isSearched: search !== '' };
}
