import type { SettingsRecord } from '../settings/records';
import { addDays, startOfDay } from '../time/days';
import { tsToLocalDateStr } from '../time/local-day';
import { AppList } from './privacy/app-list';
import { cleanText } from './privacy/clean-text';
import { buildPrivacyRules } from './privacy/privacy-rules';
import { isPrivateBrowserTitle } from './privacy/private-titles';
import type { ActivitySession, RangeActivity } from './records/activity';

interface ActivityRange {
  startMs: number;
  endMs: number;
}

/** The local days that a range touches. */
export function datesInRange({ startMs, endMs }: ActivityRange): string[] {
  const dates: string[] = [];
  for (let day = startOfDay(new Date(startMs)); day.getTime() < endMs; day = addDays(day, 1)) {
    dates.push(tsToLocalDateStr(day.getTime()));
  }
  return dates;
}

/** Answers the session, a copy that says less, or null when nothing of it may be told. */
export type ActivityFilter = (session: ActivitySession) => ActivitySession | null;

/** Today's privacy rules, which hold for what was recorded before them as well. */
export function buildActivityFilter(
  settings: Partial<SettingsRecord>,
  { excludedApps = [] }: { excludedApps?: Iterable<string> } = {},
): ActivityFilter {
  const excluded = new AppList([...(settings.timeAssistantExcludedApps ?? []), ...excludedApps]);
  const untitled = new AppList(settings.timeAssistantPrivateApps);
  const rules = buildPrivacyRules({
    blockedApps: settings.timeAssistantBlockedApps,
    blockedSites: settings.timeAssistantBlockedSites,
    skipPrivateWindows: settings.timeAssistantSkipPrivateWindows,
  });
  return (session) => {
    const appName = cleanText(session.appName);
    if (!appName || excluded.has(appName)) return null;
    if (rules.blockReason({ appName, title: session.windowTitle })) return null;
    const isPrivate = untitled.has(appName) || isPrivateBrowserTitle(session.windowTitle);
    return isPrivate ? { ...session, windowTitle: '', urlBucket: null } : session;
  };
}

/** The parts of sessions that lie in the range, in order. */
export function sessionsInRange(
  sessions: readonly ActivitySession[],
  { startMs, endMs }: ActivityRange,
  filter: ActivityFilter = (session) => session,
): RangeActivity['sessions'] {
  const taken = new Set<string>();
  const inRange = sessions.flatMap((session) => {
    const startTime = Math.max(session.startTime, startMs);
    const endTime = Math.min(session.endTime, endMs);
    const told = endTime > startTime && !taken.has(session.id) ? filter(session) : null;
    if (!told) return [];
    taken.add(session.id);
    const { id, appName, appId, windowTitle, urlBucket } = told;
    const duration = endTime - startTime;
    return [{ id, appName, appId, windowTitle, urlBucket, startTime, endTime, duration }];
  });
  return inRange.sort((one, other) => one.startTime - other.startTime);
}
