import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { AppSummaryEntry, TimelineGap } from '@common/time-assistant/records/day';

const SHORTEST_GAP_MS = 180_000;

/** The time of each app, longest first. */
export function summariseApps(sessions: readonly ActivitySession[]): AppSummaryEntry[] {
  const apps = new Map<string, AppSummaryEntry>();
  for (const { appId, appName, duration } of sessions) {
    const entry = apps.get(appId) ?? { appName, appId, duration: 0, sessionCount: 0 };
    apps.set(appId, entry);
    entry.duration += duration;
    entry.sessionCount += 1;
  }
  return [...apps.values()].sort((one, other) => other.duration - one.duration);
}

/** Where nothing was recorded between two sessions. */
export function findGaps(sessions: readonly ActivitySession[]): TimelineGap[] {
  return sessions.flatMap(({ endTime }, index) => {
    const next = sessions[index + 1]?.startTime ?? endTime;
    const duration = next - endTime;
    if (duration < SHORTEST_GAP_MS) return [];
    return [{ startTime: endTime, endTime: next, duration, reason: 'no_data' }];
  });
}

export const totalDuration = (parts: readonly { duration: number }[]): number =>
  parts.reduce((sum, { duration }) => sum + duration, 0);
