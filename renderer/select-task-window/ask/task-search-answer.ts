import { parseAIJson } from '@common/ai/answer-json';
import type { ServiceId } from '@common/service/ids';
import { isRecord } from '@common/values/is-record';
import { extractKeywords, normalizeName } from '../search/keywords';
import type { NamedTask } from './task-search-prompt';

const MOST_TASKS = 25;
const LONGEST_WAIT_DAYS = 365;

export interface TaskSearchResult {
  keywords: string[];
  projectId: string | null;
  projectName: string;
  dueWithinDays: number | null;
  includeCompleted: boolean;
  taskIds: string[];
}

/** What the AI's answer says of the wanted task; null when it says nothing that helps. */
export function parseTaskSearchAnswer(
  answer: string,
  projects: readonly { id: ServiceId; name: string }[],
  sentTasks: readonly NamedTask[],
): TaskSearchResult | null {
  const found = parseAIJson(answer, (value) => isRecord(value) && !Array.isArray(value));
  if (!isRecord(found)) return null;
  const project = projectNamed(found.projectName, projects);
  const result = {
    keywords: extractKeywords(textsOf(found.keywords)),
    projectId: project ? `${project.id}` : null,
    projectName: project?.name ?? '',
    dueWithinDays: daysOf(found.dueWithinDays),
    includeCompleted: found.includeCompleted === true,
    taskIds: idsOf(found.taskIds, sentTasks),
  };
  const { keywords, projectId, dueWithinDays, includeCompleted, taskIds } = result;
  const saysSomething =
    keywords.length || projectId || dueWithinDays !== null || includeCompleted || taskIds.length;
  return saysSomething ? result : null;
}

function textsOf(value: unknown): string[] {
  const values: unknown[] = Array.isArray(value) ? value : [value];
  return values.filter((one) => typeof one === 'string');
}

/** None when several projects have the name. */
function projectNamed<Project extends { name: string }>(
  name: unknown,
  projects: readonly Project[],
): Project | undefined {
  const wanted = typeof name === 'string' ? normalizeName(name) : '';
  const named = wanted ? projects.filter((one) => normalizeName(one.name) === wanted) : [];
  return named.length === 1 ? named[0] : undefined;
}

function daysOf(value: unknown): number | null {
  const isDays =
    Number.isInteger(value) && Number(value) >= 0 && Number(value) <= LONGEST_WAIT_DAYS;
  return isDays ? Number(value) : null;
}

function idsOf(value: unknown, sentTasks: readonly NamedTask[]): string[] {
  const sent = new Set(sentTasks.map(({ id }) => id));
  const values: unknown[] = Array.isArray(value) ? value : [];
  const ids = values
    .filter((one) => typeof one === 'string' || typeof one === 'number')
    .map((one) => String(one).trim())
    .filter((id) => sent.has(id));
  return [...new Set(ids)].slice(0, MOST_TASKS);
}
