import { normalizeAppId, resolveAppId } from '@common/time-assistant/catalogue/apps';
import { splitByMidnight } from '@common/time-assistant/recorded-time';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { RawEvent, RawEventType } from '@common/time-assistant/records/capture';
import { extractDomain, normalizeTitle } from '@common/time-assistant/titles/display-title';
import { getLocalDayBounds, tsToLocalDateStr } from '@common/time/local-day';

import { DEFAULT_CONFIG, type Tuning } from '../tuning';
import { atOnce, type Steps } from './steps';

const SHORTEST_SESSION_MS = 3000;

const STOP_EVENTS: ReadonlySet<RawEventType> = new Set([
  'idle_start',
  'lock',
  'sleep',
  'tracking_stop',
]);

/** Makes sessions of a day's recorded events: stretches of one app and window title. */
export class SessionEngine {
  private readonly tuning: Tuning;

  constructor(tuning: Partial<Tuning> = {}) {
    this.tuning = { ...DEFAULT_CONFIG, ...tuning };
  }

  /** The events are those of the day, in time order. */
  buildSessions(events: readonly RawEvent[] | null | undefined, date: string): ActivitySession[] {
    return atOnce(this.buildInSteps(events ?? [], date));
  }

  *buildInSteps(events: readonly RawEvent[], date: string): Steps<ActivitySession[]> {
    const { adjacentMergeGapMs, microSwitchMergeThresholdMs, tentativeSessionThresholdMs } =
      this.tuning;
    const recorded = recordedSessions(events, adjacentMergeGapMs);
    yield;
    const ofDay = cutAtMidnight(recorded, date).filter((session) => session.date === date);
    const sessions = withoutMicroSwitches(
      withJoinedCrumbs(ofDay),
      microSwitchMergeThresholdMs,
      adjacentMergeGapMs,
    ).filter(({ duration }) => duration >= SHORTEST_SESSION_MS);
    yield;
    for (const session of sessions) mark(session, tentativeSessionThresholdMs);
    return sessions;
  }
}

/**
 * A session lasts from the event that opened it to its last heartbeat, or to the next event that
 * ends it; after a silence longer than the gap, nobody knows what was in front.
 */
function recordedSessions(events: readonly RawEvent[], gapMs: number): ActivitySession[] {
  const sessions: ActivitySession[] = [];
  let opening: RawEvent | null = null;
  let endTime = 0;
  let heartbeatIds: string[] = [];
  const close = (): void => {
    if (opening && endTime > opening.ts) sessions.push(sessionOf(opening, endTime, heartbeatIds));
    opening = null;
    if (heartbeatIds.length > 0) heartbeatIds = [];
  };

  for (const event of events) {
    const isHeartbeat = event.eventType === 'heartbeat';
    const goesOn = opening !== null && event.ts - endTime <= gapMs;
    if (goesOn) endTime = event.ts;
    if (goesOn && isHeartbeat) heartbeatIds.push(event.id);
    else close();
    if (isHeartbeat || STOP_EVENTS.has(event.eventType) || !event.appName) continue;
    opening = event;
    endTime = event.ts;
  }
  close();
  return sessions;
}

/** The title stays as it was recorded, and the marks are to come, until the session is complete. */
function sessionOf(
  opening: RawEvent,
  endTime: number,
  heartbeatIds: readonly string[],
): ActivitySession {
  const { id, ts, appName, appId, windowTitle, url, pid, date, accountUuid } = opening;
  return {
    id: `sess-${id}`,
    startTime: ts,
    endTime,
    duration: endTime - ts,
    appName,
    appId: resolveAppId(appId || normalizeAppId(appName)),
    windowTitle: windowTitle || '',
    urlBucket: extractDomain(url),
    pid: pid ?? null,
    date: date || tsToLocalDateStr(ts),
    accountUuid: accountUuid ?? null,
    rawEventIds: [id, ...heartbeatIds],
    contextKey: '',
    isTentative: false,
    significance: 0.5,
    splitFromId: null,
    continuityId: null,
    crossesMidnight: false,
  };
}

function cutAtMidnight(sessions: readonly ActivitySession[], date: string): ActivitySession[] {
  // Nearly always all lie within the day that was asked for, and the calendar is slow.
  const { dayStartTs, dayEndTs } = getLocalDayBounds(date);
  const isWithin = ({ startTime, endTime }: ActivitySession): boolean =>
    startTime >= dayStartTs && endTime <= dayEndTs;
  if (sessions.every(isWithin)) return [...sessions];
  return sessions.flatMap((session) => {
    const { id, startTime, endTime } = session;
    const pieces = splitByMidnight(startTime, endTime);
    if (pieces.length < 2) return [session];
    return pieces.map((piece) => ({
      ...session,
      ...piece,
      id: `${id}-${piece.date}`,
      duration: piece.endTime - piece.startTime,
      splitFromId: id,
      continuityId: `cont-${id}`,
      crossesMidnight: true,
    }));
  });
}

/**
 * A title that never stands still, with a spinner or a counter in it, breaks the time in its window
 * into crumbs. Together they are one session; each alone would be too short to count.
 */
function withJoinedCrumbs(sessions: readonly ActivitySession[]): ActivitySession[] {
  const joined: ActivitySession[] = [];
  let crumbs: ActivitySession | null = null;
  for (const session of sessions) {
    const isCrumb = session.duration < SHORTEST_SESSION_MS;
    if (isCrumb && crumbs?.appId === session.appId && crumbs.endTime === session.startTime) {
      crumbs.endTime = session.endTime;
      crumbs.duration = crumbs.endTime - crumbs.startTime;
      crumbs.windowTitle = crumbs.windowTitle.replace(SPINNER, '');
      for (const id of session.rawEventIds) crumbs.rawEventIds.push(id);
      continue;
    }
    joined.push(session);
    crumbs = isCrumb ? session : null;
  }
  return joined;
}

/** "⠹ Build", "✳ Build". */
const SPINNER = /^\p{S}+\s+/u;

/** A short look at another window, and back, stays part of what was done before and after it. */
function withoutMicroSwitches(
  sessions: readonly ActivitySession[],
  shorterThanMs: number,
  gapMs: number,
): ActivitySession[] {
  const kept: ActivitySession[] = [];
  for (let index = 0; index < sessions.length; index += 1) {
    const [session, next] = [sessions[index], sessions[index + 1]];
    const previous = kept.at(-1);
    if (!session) continue;
    const isMicroSwitch =
      previous &&
      next &&
      session.duration < shorterThanMs &&
      session.startTime - previous.endTime < gapMs &&
      next.startTime - session.endTime < gapMs &&
      previous.appId === next.appId &&
      previous.windowTitle === next.windowTitle;
    if (!isMicroSwitch) {
      kept.push(session);
      continue;
    }
    previous.endTime = next.endTime;
    previous.duration = previous.endTime - previous.startTime;
    for (const id of session.rawEventIds) previous.rawEventIds.push(id);
    for (const id of next.rawEventIds) previous.rawEventIds.push(id);
    index += 1;
  }
  return kept;
}

/** Changes the session itself: copies of thousands take longer than all the rest. */
function mark(session: ActivitySession, tentativeBelowMs: number): void {
  const { appId, pid, urlBucket, windowTitle, duration } = session;
  const place = urlBucket || windowTitle.slice(0, 50).toLowerCase();
  session.contextKey = [appId, pid, place].filter(Boolean).join('::');
  session.windowTitle = normalizeTitle(windowTitle);
  session.isTentative = duration < tentativeBelowMs;
  session.significance = significanceOf(appId, duration);
}

const WORK_TOOLS =
  /code|visual-studio-code|intellij|webstorm|xcode|sublime-text|terminal|iterm2|warp/;

function significanceOf(appId: string, duration: number): number {
  let weight = 0.5;
  if (duration > 300_000) weight += 0.3;
  else if (duration > 60_000) weight += 0.15;
  else if (duration < 10_000) weight -= 0.3;
  if (WORK_TOOLS.test(appId)) weight += 0.1;
  return Math.min(1, Math.max(0, weight));
}
