import type { BackgroundSpan, WorkBlock } from '@common/time-assistant/records/work-blocks';

import { appCategory } from './app-categories';
import { appFamily } from './app-weights';
import { forceRangeIndexAt, splitAtForceEdges, type ForceRange } from './force-ranges';
import { joined } from './tiny-blocks';
import type { SessionRun } from './work-block';

const FIVE_MINUTES_MS = 300_000;

interface UserCuts {
  /** Where the user cut the day. */
  manualBoundaries: readonly number[];
  /** What the user joined. */
  forceRanges: readonly ForceRange[];
}

export interface MergeOptions extends UserCuts {
  /** The longest silence across which neighbours join by themselves. */
  reachMs: number;
  blockOf: (run: SessionRun) => WorkBlock;
}

/** Joins neighbours that belong together; what the user cut or joined comes first. */
export function mergeNeighbours(
  runs: readonly SessionRun[],
  { manualBoundaries, forceRanges, reachMs, blockOf }: MergeOptions,
): SessionRun[] {
  const belongTogether = (one: WorkBlock, next: WorkBlock): boolean => {
    if (manualBoundaries.some((time) => one.endTime <= time && time <= next.startTime))
      return false;
    const range = forceRangeIndexAt(forceRanges, one.startTime);
    const nextRange = forceRangeIndexAt(forceRanges, next.startTime);
    if (range !== -1 || nextRange !== -1) return range === nextRange;
    return isSameWork(one, next, reachMs);
  };

  const merged: SessionRun[] = [];
  for (const run of runs.flatMap((whole) => splitAtForceEdges(whole, forceRanges))) {
    const last = merged.at(-1);
    if (last && belongTogether(blockOf(last), blockOf(run)))
      merged.splice(-1, 1, joined(last, run));
    else merged.push(run);
  }
  return merged;
}

/** Whether two neighbouring blocks are one piece of work. */
export function isSameWork(one: WorkBlock, next: WorkBlock, reachMs: number): boolean {
  const gap = next.startTime - one.endTime;
  if (gap > reachMs) return false;

  const [top, nextTop] = [topApp(one), topApp(next)];
  const isBridged = gap <= 10_000 && (hasInBackground(one, nextTop) || hasInBackground(next, top));
  const isWithinBackgroundReach =
    one.backgroundSpans.some(
      (span) => isOfKind(span, nextTop) && next.startTime - span.endTime <= FIVE_MINUTES_MS,
    ) ||
    next.backgroundSpans.some(
      (span) => isOfKind(span, top) && span.startTime - one.endTime <= FIVE_MINUTES_MS,
    );
  const isMeetingWithChat =
    gap <= 120_000 && [one.category, next.category].sort().join() === 'communication,meeting';
  if (isBridged || isWithinBackgroundReach || isMeetingWithChat) return true;

  if (!shareAnApp(one, next)) return false;
  const [shorter, longer] = [one.duration, next.duration].sort((a, b) => a - b) as [number, number];
  if (gap < 30_000 && longer < 600_000) return true;
  const isLopsided = gap < 10_000 && longer > 10 * shorter;
  if (isLopsided) return false;
  const isSameTop = top !== null && nextTop !== null && appFamily(top) === appFamily(nextTop);
  return one.category === next.category || isSameTop || fitsProject(one, next, shorter);
}

/** A short block joins that of its project, and one without a project joins either side. */
function fitsProject(one: WorkBlock, next: WorkBlock, shorterMs: number): boolean {
  const SHORT_MS = 900_000;
  const [project, nextProject] = [one.label.projectName, next.label.projectName];
  if (project && nextProject) return project === nextProject && shorterMs < SHORT_MS;
  if (project) return next.duration < SHORT_MS;
  return Boolean(nextProject) && one.duration < SHORT_MS;
}

function topApp({ appBreakdown }: WorkBlock): string | null {
  const longest = Math.max(...appBreakdown.map(({ duration }) => duration));
  return appBreakdown.find(({ duration }) => duration === longest)?.appId ?? null;
}

const hasInBackground = ({ backgroundSpans }: WorkBlock, appId: string | null): boolean =>
  backgroundSpans.some((span) => span.appId === appId);

const isOfKind = ({ type }: BackgroundSpan, appId: string | null): boolean =>
  appId !== null && appCategory(appId) === type;

function shareAnApp(one: WorkBlock, next: WorkBlock): boolean {
  const families = new Set(one.appBreakdown.map(({ appId }) => appFamily(appId)));
  return next.appBreakdown.some(({ appId }) => families.has(appFamily(appId)));
}
