import { classifyAppCategory, friendlyAppName } from '@common/time-assistant/catalogue/apps';
import type { ActivityCategory, ActivitySession } from '@common/time-assistant/records/activity';
import type { AppInfo } from '@common/time-assistant/records/capture';
import { shownIcon } from '../../cards/blocks/block-apps';

/** For apps without a colour of their own, by their place among the day's apps. */
export const APP_LANE_PALETTE = [
  '#4461D7',
  '#E8913A',
  '#374151',
  '#28c941',
  '#E12D42',
  '#8B6BB3',
  '#5B8EC4',
  '#D75F8C',
  '#6BA368',
  '#9CA3AF',
] as const;

/** An app of the day, as the strip's head shows it. */
export interface DayApp {
  appId: string;
  appName: string;
  /** An image as a data URL. */
  icon: string | null;
  color: string;
  category: ActivityCategory;
}

/** The day's apps, the longest used first: in this order the strip has its lanes. */
export function summariseApps(
  sessions: readonly ActivitySession[],
  appInfoMap: Readonly<Record<string, AppInfo>>,
): DayApp[] {
  const totals = new Map<string, { rawName: string; duration: number }>();
  for (const { appId, appName, duration } of sessions) {
    const total = totals.get(appId);
    if (total) total.duration += duration;
    else totals.set(appId, { rawName: appName, duration });
  }
  return [...totals]
    .sort(([, one], [, other]) => other.duration - one.duration)
    .map(([appId, { rawName }], place) => {
      const info = appInfoMap[rawName];
      return {
        appId,
        appName: friendlyAppName(rawName),
        icon: shownIcon(info),
        color: info?.dominantColor ?? APP_LANE_PALETTE[place % APP_LANE_PALETTE.length] ?? '',
        category: classifyAppCategory(appId),
      };
    });
}
