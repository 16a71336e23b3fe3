import { formatDurationMs } from '../../time/minutes-text';
import { normalizeAppId } from '../catalogue/apps';
import { overlapMs, sessionDuration } from '../recorded-time';
import type { ActivitySession, TimeRange } from '../records/activity';
import type { ProjectGuess, TabVisit } from '../records/guesses';
import { LIMITS } from './limits';

/** The app's own ids, as recorded activity names it. */
export const OWN_APP_IDS = ['lumivane-desktop', 'lumivanedesktop', 'lumivane-desktop-modern'];

/** The least time that a page counts for, alone and as a share of the suggestion. */
const LEAST_MS = 180_000;
const LEAST_SHARE = 0.15;

type WindowSession = Pick<ActivitySession, 'appName' | 'appId' | 'windowTitle'>;

/** Whether a stretch of activity was in the app's own window. */
export function isOwnAppSession(
  { appName, appId, windowTitle }: WindowSession,
  extraIds: readonly string[] = [],
): boolean {
  const isOwn = (id: string): boolean =>
    OWN_APP_IDS.includes(id) || extraIds.some((extraId) => normalizeAppId(extraId) === id);
  return (
    isOwn((appId || '').toLowerCase()) ||
    isOwn(normalizeAppId(appName)) ||
    /\s-\sLumivane Desktop$/.test(windowTitle || '')
  );
}

type VisitSegment = TabVisit & TimeRange;

/** How long each of the service's pages was in front. */
export function buildVisitSegments(visits: readonly TabVisit[], now: number): VisitSegment[] {
  const ordered = visits
    .filter(({ ts }) => typeof ts === 'number')
    .toSorted((one, other) => one.ts - other.ts);
  return ordered.flatMap((visit, index) => {
    if (!visit.taskId && !visit.projectId) return [];
    const next = ordered[index + 1]?.ts ?? now;
    const endTime = Math.min(next, visit.ts + LIMITS.visitSegmentCapMs);
    return endTime > visit.ts ? [{ ...visit, startTime: visit.ts, endTime }] : [];
  });
}

/** From the visit that was open at `from` through the last one up to `to`. */
export function visitsBetween(
  visits: readonly TabVisit[],
  from: number,
  to: number,
): readonly TabVisit[] {
  const openAtStart = visits.findLastIndex(({ ts }) => ts < from);
  return visits.slice(Math.max(0, openAtStart), visits.findLastIndex(({ ts }) => ts <= to) + 1);
}

interface TabQuestion {
  suggestion: TimeRange | null;
  sessions: readonly ActivitySession[];
  /** In the order of their times. */
  visits: readonly TabVisit[];
  accountUuid: string | null;
  accountHosts: readonly string[];
  ownAppIds?: readonly string[];
  now: number;
}

/** What was open in the app's own tabs while its window was in front. */
export function guessFromTabVisits(question: TabQuestion): ProjectGuess | null {
  const { suggestion, sessions, visits, accountUuid, accountHosts, ownAppIds, now } = question;
  const length = suggestion ? suggestion.endTime - suggestion.startTime : 0;
  if (!suggestion || !accountUuid || length <= 0) return null;
  const own = sessions.filter(
    (session) => sessionDuration(session) > 0 && isOwnAppSession(session, ownAppIds),
  );
  if (own.length === 0) return null;

  const hosts = new Set(accountHosts.map((host) => host.toLowerCase()));
  const pages = new Map<string, ShownPage>();
  const visitsOfTime = visitsBetween(visits, suggestion.startTime, suggestion.endTime);
  for (const segment of buildVisitSegments(visitsOfTime, now)) {
    if (segment.accountUuid !== accountUuid || !hosts.has(segment.host ?? '')) continue;
    const ms = own.reduce((sum, session) => sum + sharedMs(segment, session, suggestion), 0);
    if (ms > 0) addTo(pages, segment, ms);
  }

  const [best] = [...pages.values()].sort(
    (one, other) =>
      other.ms - one.ms || Number(Boolean(other.taskId)) - Number(Boolean(one.taskId)),
  );
  if (!best || best.ms < LEAST_MS || best.ms < LEAST_SHARE * length) return null;
  const { taskId, projectId, ms, titles } = best;
  const [pageTitle = null] = longestFirst(titles);
  const reason = `${taskId ? 'task' : 'project'} page open ${formatDurationMs(ms)}`;
  return { source: 'tab', taskId, projectId, pageTitle, ms, reason };
}

/** A task or a project that was looked at. */
interface ShownPage {
  taskId: string | null;
  projectId: string | null;
  ms: number;
  titles: Map<string, number>;
}

function addTo(pages: Map<string, ShownPage>, segment: VisitSegment, ms: number): void {
  const { taskId = null, projectId = null, title } = segment;
  const key = taskId ? `task:${taskId}` : `project:${projectId}`;
  const page = pages.get(key) ?? { taskId, projectId, ms: 0, titles: new Map<string, number>() };
  pages.set(key, page);
  page.ms += ms;
  page.projectId = projectId ?? page.projectId;
  if (title) page.titles.set(title, (page.titles.get(title) ?? 0) + ms);
}

function sharedMs(one: TimeRange, other: TimeRange, third: TimeRange): number {
  const startTime = Math.max(one.startTime, other.startTime);
  const endTime = Math.min(one.endTime, other.endTime);
  return endTime > startTime ? overlapMs({ startTime, endTime }, third) : 0;
}

const longestFirst = (times: ReadonlyMap<string, number>): string[] =>
  [...times].sort(([, one], [, other]) => other - one).map(([text]) => text);
