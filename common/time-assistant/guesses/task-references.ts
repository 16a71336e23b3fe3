import { formatDurationMs } from '../../time/minutes-text';
import { parseLumivanePageUrl } from '../../timers/timer-target';
import type { ActivitySession } from '../records/activity';
import type { ProjectGuess } from '../records/guesses';
import { timeByWindow } from './windows';

interface TaskLink {
  taskId: string;
  projectId: string | null;
}

/** An address with or without its scheme. */
const LINK =
  /(?:https?:\/\/)?(?:(?:[a-z\d-]+\.)+[a-z]{2,}|\d{1,3}(?:\.\d{1,3}){3}|localhost)(?::\d+)?\/[^\s<>"')\]]*/gi;

/** The tasks that a window title links to on one of the hosts. */
export function taskLinksIn(title: string, hosts: ReadonlySet<string>): TaskLink[] {
  // Few titles hold an address; looking for one is slow.
  if (!title.includes('/tasks/')) return [];
  return [...title.matchAll(LINK)].flatMap(([link]) => {
    const page = parseLumivanePageUrl(/^https?:/i.test(link) ? link : `https://${link}`);
    const isTask = page?.taskId && hosts.has(page.host);
    return isTask ? [{ taskId: page.taskId ?? '', projectId: page.projectId }] : [];
  });
}

const BRANCH =
  /(?<!\w)(?:feature|feat|fix|bugfix|hotfix|chore|task|refactor|perf|docs|test)\/(\d{3,9})(?![a-z\d])/gi;

/** The task numbers of source-control branches that a window title names. */
export const branchTaskIdsIn = (title: string): string[] =>
  title.includes('/') ? [...title.matchAll(BRANCH)].map(([, taskId = '']) => taskId) : [];

interface NamedTask {
  taskId: string;
  projectId: string | null;
  ms: number;
  titles: Set<string>;
}

const LEAST_MS = 60_000;
/** How far ahead of the next one a task must be. */
const CLEAR_LEAD = 1.25;

/** What window titles name: a task by its link, a task by a branch, or both. */
export function guessFromTaskReferences({
  sessions,
  accountHosts = [],
}: {
  sessions: readonly ActivitySession[];
  accountHosts?: readonly string[];
}): ProjectGuess[] {
  const hosts = new Set(accountHosts.map((host) => host.toLowerCase()));
  const linked = new Map<string, NamedTask>();
  const branches = new Map<string, NamedTask>();
  for (const { windowTitle, ms } of timeByWindow(sessions)) {
    if (!windowTitle) continue;
    for (const { taskId, projectId } of taskLinksIn(windowTitle, hosts)) {
      addTo(linked, taskId, { ms, windowTitle, projectId });
    }
    for (const taskId of new Set(branchTaskIdsIn(windowTitle))) {
      addTo(branches, taskId, { ms, windowTitle, projectId: null });
    }
  }

  const guesses: ProjectGuess[] = [];
  const link = clearWinner(linked);
  if (link) {
    const reason = `in a window title, ${formatDurationMs(link.ms)}`;
    guesses.push({ source: 'link', ...resultOf(link), reason });
  }
  const branch = clearWinner(branches);
  if (branch) {
    const reason = `branch names task ${branch.taskId}`;
    guesses.push({ source: 'branch', ...resultOf(branch), reason });
  }
  return guesses;
}

function addTo(
  tasks: Map<string, NamedTask>,
  taskId: string,
  { ms, windowTitle, projectId }: { ms: number; windowTitle: string; projectId: string | null },
): void {
  const task = tasks.get(taskId) ?? { taskId, projectId, ms: 0, titles: new Set<string>() };
  tasks.set(taskId, task);
  task.ms += ms;
  task.projectId ??= projectId;
  task.titles.add(windowTitle);
}

function clearWinner(tasks: ReadonlyMap<string, NamedTask>): NamedTask | null {
  const [best, next] = [...tasks.values()].sort((one, other) => other.ms - one.ms);
  const isClear = best && best.ms >= LEAST_MS && best.ms >= CLEAR_LEAD * (next?.ms ?? 0);
  return isClear ? best : null;
}

function resultOf({
  taskId,
  projectId,
  ms,
  titles,
}: NamedTask): Omit<ProjectGuess, 'source' | 'reason'> {
  return { taskId, projectId, ms, matchedTitles: [...titles] };
}
