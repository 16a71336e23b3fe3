import { friendlyAppName } from '@common/time-assistant/catalogue/apps';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { AppInfo } from '@common/time-assistant/records/capture';
import { shownIcon } from '../cards/blocks/block-apps';

export interface UnassignedApp {
  /** As it was recorded. */
  appName: string;
  friendlyName: string;
  icon: string | null;
  /** "#rrggbb". */
  dominantColor: string | null;
  totalDuration: number;
}

/** Longest first. */
export function unassignedApps(
  sessions: readonly ActivitySession[],
  assignedSessionIds: ReadonlySet<string>,
  appInfoMap: Readonly<Record<string, AppInfo>>,
): UnassignedApp[] {
  const totals = new Map<string, number>();
  for (const { id, appName, duration } of sessions) {
    if (!appName || assignedSessionIds.has(id)) continue;
    totals.set(appName, (totals.get(appName) ?? 0) + (duration || 0));
  }
  return [...totals]
    .map(([appName, totalDuration]) => ({
      appName,
      friendlyName: friendlyAppName(appName),
      icon: shownIcon(appInfoMap[appName]),
      dominantColor: appInfoMap[appName]?.dominantColor ?? null,
      totalDuration,
    }))
    .sort((one, other) => other.totalDuration - one.totalDuration);
}
