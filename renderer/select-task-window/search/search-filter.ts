import type { ServiceId } from '@common/service/ids';
import type { StatusFilter } from '../tasks/read-task-page';
import { extractKeywords, normalizeName } from './keywords';

const LONGEST_SEARCH = 200;

/** What a search found out of a description of the task. */
export interface TaskSearchFilter {
  /** Who described it: the window that opened this one, or the person to the AI. */
  source: '' | 'search' | 'ai';
  /** In lower case. */
  keywords: readonly string[];
  projectId: string | null;
  projectName: string;
  /** The project and the status that were chosen before the search changed them. */
  previousProjectId: string | null;
  previousFilter: StatusFilter | null;
  /** Days from today; 0 is today. */
  dueWithinDays: number | null;
  /** The search also wants completed tasks, where only active ones were listed. */
  includeCompleted: boolean;
}

export const EMPTY_FILTER: TaskSearchFilter = {
  source: '',
  keywords: [],
  projectId: null,
  projectName: '',
  previousProjectId: null,
  previousFilter: null,
  dueWithinDays: null,
  includeCompleted: false,
};

interface NamedProject {
  id: ServiceId;
  name: string;
}

/** Reads a description: the project that it names, and words of the task's name. */
export function filterFromText(
  searchText: string,
  projects: readonly NamedProject[],
): TaskSearchFilter {
  const text = ` ${normalizeName(searchText.trim().slice(0, LONGEST_SEARCH))} `;
  const [project] = projects
    .map(({ id, name }) => ({ id, name, words: normalizeName(name) }))
    .filter(({ words }) => words && text.includes(` ${words} `))
    .toSorted((one, other) => other.words.length - one.words.length);
  const rest = project ? text.replace(` ${project.words} `, () => ' ') : text;
  return {
    ...EMPTY_FILTER,
    source: 'search',
    keywords: extractKeywords([rest]),
    projectId: project ? `${project.id}` : null,
    projectName: project?.name ?? '',
  };
}

export type Chip =
  | { kind: 'project' | 'due' | 'completed'; text: string }
  | { kind: 'keyword'; text: string; keyword: string };

/** What the person sees of the search, and can take back piece by piece. */
export function chipsOf(filter: TaskSearchFilter): Chip[] {
  const { projectId, projectName, dueWithinDays, includeCompleted, keywords } = filter;
  return [
    ...(projectId ? [{ kind: 'project' as const, text: `Project: ${projectName}` }] : []),
    ...(dueWithinDays === null ? [] : [{ kind: 'due' as const, text: dueText(dueWithinDays) }]),
    ...(includeCompleted ? [{ kind: 'completed' as const, text: 'Including completed' }] : []),
    ...keywords.map((keyword) => ({ kind: 'keyword' as const, text: `“${keyword}”`, keyword })),
  ];
}

function dueText(days: number): string {
  if (days === 0) return 'Due by today';
  return days === 1 ? 'Due by tomorrow' : `Due within ${days} days`;
}
