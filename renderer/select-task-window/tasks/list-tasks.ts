import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import { foldText } from '@common/values/fold-text';
import type { TaskSearchFilter } from '../search/search-filter';
import type { TaskRow } from './task-row';

export type SortColumn = 'order' | 'content' | 'estimated-time' | 'start-date' | 'due-date';

export interface Sorting {
  column: SortColumn;
  isDescending: boolean;
}

/** As the task list itself is ordered. */
export const OWN_ORDER: Sorting = { column: 'order', isDescending: false };

interface Criteria {
  /** Typed letters of the name. */
  text: string;
  filter: Pick<TaskSearchFilter, 'keywords' | 'dueWithinDays'>;
  sorting: Sorting;
}

/** The tasks that fit the search, in the wanted order. */
export function listTasks(
  tasks: readonly TaskRow[],
  { text, filter, sorting }: Criteria,
  now = new Date(),
): TaskRow[] {
  const letters = foldText(text);
  const named = letters
    ? tasks.filter(({ content }) => foldText(nameOf(content)).includes(letters))
    : tasks;
  const found = withKeywords(named, filter.keywords);
  if (filter.dueWithinDays === null) return sorted(found, sorting);
  const lastDay = tsToLocalDateStr(addDays(now, filter.dueWithinDays).getTime());
  return sorted(
    found.filter(({ dueDate }) => dueDate && dueDate <= lastDay),
    sorting,
  );
}

const nameOf = (content: unknown): string => String(content ?? '');

/** Those with all the words; when there are none, those with any. */
function withKeywords(tasks: readonly TaskRow[], keywords: readonly string[]): readonly TaskRow[] {
  if (!keywords.length) return tasks;
  const words = keywords.map(foldText);
  const named = tasks.map((task) => ({ task, name: foldText(nameOf(task.content)) }));
  const withAll = named.filter(({ name }) => words.every((word) => name.includes(word)));
  const found = withAll.length
    ? withAll
    : named.filter(({ name }) => words.some((word) => name.includes(word)));
  return found.map(({ task }) => task);
}

function sorted(tasks: readonly TaskRow[], { column, isDescending }: Sorting): TaskRow[] {
  const keyed = tasks.map((task) => ({ task, key: keyOf(task, column) }));
  const direction = isDescending && column !== 'order' ? -1 : 1;
  keyed.sort((one, other) => {
    if (one.key === other.key) return 0;
    return one.key < other.key ? -direction : direction;
  });
  return keyed.map(({ task }) => task);
}

function keyOf(task: TaskRow, column: SortColumn): number | string {
  if (column === 'order') return Number(task.order) || 0;
  if (column === 'estimated-time') return Number(task['estimated-minutes']) || 0;
  return nameOf(task[column]).toLowerCase();
}
