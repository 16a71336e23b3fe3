import type { ActivitySession } from '@common/time-assistant/records/activity';
import { ISSUE_KEY } from '@common/time-assistant/titles/activity-labeler';
import { extractDomain } from '@common/time-assistant/titles/display-title';

import { categoryOf } from './app-categories';
import { AppTimes } from './app-weights';
import { isRun, type SessionRun } from './work-block';

const RECENT_MS = 600_000;
const FIVE_MINUTES_MS = 300_000;
const SPLITTABLE_SESSIONS = 8;

interface GroupingTuning {
  /** A longer silence always ends a group. */
  workBlockMergeGapMs: number;
  /** After a silence up to this long a session joins whatever it shows. */
  quickSwitchMs: number;
}

interface Group {
  sessions: ActivitySession[];
  times: AppTimes;
}

const groupOf = (sessions: ActivitySession[]): Group => ({
  sessions,
  times: new AppTimes(sessions),
});

/** Sessions that follow each other and show the same piece of work, as far as they tell. */
export function groupByContext(
  sessions: readonly ActivitySession[],
  { workBlockMergeGapMs, quickSwitchMs }: GroupingTuning,
): SessionRun[] {
  const [first, ...others] = sessions;
  if (!first) return [];
  const groups: Group[] = [];
  const timesOfDay = new AppTimes();
  let group = groupOf([first]);
  let previousEnd = first.endTime;

  const close = (closed: Group): void => {
    groups.push(closed);
    timesOfDay.addAll(closed.times);
  };

  for (const session of others) {
    const gap = session.startTime - previousEnd;
    previousEnd = session.endTime;
    if (gap > workBlockMergeGapMs) {
      // Work from before a long silence doesn't count as a rival of what follows.
      groups.push(group);
      group = groupOf([session]);
      continue;
    }
    const departed = departureFrom(group, session, timesOfDay);
    if (departed !== null) {
      close(groupOf(group.sessions.slice(0, departed)));
      group = groupOf([...group.sessions.slice(departed), session]);
    } else if (gap <= quickSwitchMs || isRelated(group.sessions, session, gap)) {
      group.sessions.push(session);
      group.times.add(session);
    } else {
      close(group);
      group = groupOf([session]);
    }
  }
  groups.push(group);
  return groups.map((closed) => closed.sessions).filter(isRun);
}

/**
 * A long group ends, although its parts follow closely, once its main app has been left for a while
 * or another app of the day's earlier work takes over. Answers how many of its sessions it keeps.
 */
function departureFrom(
  { sessions, times }: Group,
  next: ActivitySession,
  timesOfDay: AppTimes,
): number | null {
  if (sessions.length < SPLITTABLE_SESSIONS) return null;
  const dominant = times.dominant();
  const lastOfDominant = sessions.findLastIndex(({ appId }) => appId === dominant);
  const others = sessions.length - 1 - lastOfDominant;
  const recent = others >= 3 ? recentSessions(sessions, next, 5).length : 0;
  const hasLeft = recent >= 3 && recent <= others;
  const isTakenOver =
    timesOfDay.of(next.appId) > FIVE_MINUTES_MS &&
    !times.has(next.appId) &&
    times.total > FIVE_MINUTES_MS;
  if (!hasLeft && !isTakenOver) return null;
  return lastOfDominant === -1 ? sessions.length : lastOfDominant + 1;
}

/** The sessions of the last ten minutes, or else the last few of all. */
function recentSessions(
  sessions: readonly ActivitySession[],
  next: ActivitySession,
  otherwise: number,
): readonly ActivitySession[] {
  const since = next.startTime - RECENT_MS;
  const lastOld = sessions.findLastIndex(({ endTime }) => endTime < since);
  const recent = sessions.slice(lastOld + 1);
  return recent.length > 0 ? recent : sessions.slice(-otherwise);
}

function isRelated(
  sessions: readonly ActivitySession[],
  next: ActivitySession,
  gap: number,
): boolean {
  const similarity = computeSimilarity(recentSessions(sessions, next, 3), next);
  return similarity >= (gap <= FIVE_MINUTES_MS ? 0.2 : 0.3);
}

function computeSimilarity(context: readonly ActivitySession[], session: ActivitySession): number {
  let points = 0;
  if (context.some(({ appId }) => appId === session.appId)) points += 2;
  const counterpart = COUNTERPARTS.get(categoryOf(session));
  if (counterpart && context.some((one) => categoryOf(one) === counterpart)) points += 1.5;
  const issue = issueIn(session);
  if (issue && context.some((one) => issueIn(one) === issue)) points += 2;
  const isSameTitle = ({ windowTitle }: ActivitySession): boolean =>
    titlesRelated(windowTitle, session.windowTitle);
  if (context.some(isSameTitle)) points += 1;
  return points / 5;
}

/** People write to each other around their meetings. */
const COUNTERPARTS = new Map<string, string>([
  ['meeting', 'communication'],
  ['communication', 'meeting'],
]);

const issueIn = ({ windowTitle }: ActivitySession): string | undefined =>
  ISSUE_KEY.exec(windowTitle)?.[0];

const SAME_BEGINNING = 21;

function titlesRelated(one: string, other: string): boolean {
  if (!one || !other) return false;
  if (one === other) return true;
  const beginning = one.slice(0, SAME_BEGINNING);
  if (beginning.length === SAME_BEGINNING && other.startsWith(beginning)) return true;
  const host = extractDomain(one);
  return Boolean(host) && host === extractDomain(other);
}
