import { friendlyAppName } from '@common/time-assistant/catalogue/apps';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { AppInfo } from '@common/time-assistant/records/capture';
import type { AppBreakdownEntry, WorkBlock } from '@common/time-assistant/records/work-blocks';
import { cleanDisplayTitle } from '@common/time-assistant/titles/display-title';
import { appNameColour, cardAccent } from './card-colours';

type AppInfoMap = Readonly<Record<string, AppInfo>>;

/** One app of a work block. */
export interface BlockApp extends Pick<
  AppBreakdownEntry,
  'appId' | 'duration' | 'inferredDuration' | 'backgroundType'
> {
  appName: string;
  /** As it was recorded. */
  rawName: string;
  /** An image as a data URL. */
  icon: string | null;
  /** "#rrggbb". */
  color: string;
}

/** What was done in the app: from its sessions, which are looked up only for those who see it. */
export interface BlockAppDetails extends BlockApp {
  startTime: number | null;
  endTime: number | null;
  /** By window title, longest first. */
  subItems: { title: string; duration: number }[];
}

/** Icons of fewer characters are the system's blank ones. */
const LEAST_ICON_LENGTH = 500;
/** Of a block that no app was seen in. */
export const NO_APP_COLOUR = '#9ca3af';

export const shownIcon = (info: AppInfo | undefined): string | null =>
  info?.icon && info.icon.length > LEAST_ICON_LENGTH ? info.icon : null;

export function blockApps(
  { appBreakdown }: Pick<WorkBlock, 'appBreakdown'>,
  appInfoMap: AppInfoMap,
): BlockApp[] {
  return appBreakdown.map(({ appName: rawName, ...entry }) => {
    const { appId, duration, inferredDuration, backgroundType } = entry;
    return {
      appName: friendlyAppName(rawName),
      rawName,
      appId,
      icon: shownIcon(appInfoMap[rawName]),
      color: appInfoMap[rawName]?.dominantColor ?? appNameColour(rawName),
      duration,
      inferredDuration,
      backgroundType,
    };
  });
}

/** The app that a block's title names behind a dash, or else the first one. */
export function dominantApp<App extends Pick<BlockApp, 'appName' | 'appId'>>(
  apps: readonly App[],
  title: string,
): App | undefined {
  const dash = title.indexOf('—');
  const named =
    dash < 0
      ? ''
      : title
          .slice(dash + 1)
          .trim()
          .toLowerCase();
  const isNamed = ({ appName, appId }: App): boolean =>
    [appName, appId].some((name) => name.toLowerCase() === named);
  return (named && apps.find(isNamed)) || apps[0];
}

/** The colour that a block shares with its suggestion. */
export function blockAccent(
  block: Pick<WorkBlock, 'appBreakdown' | 'label'>,
  appInfoMap: AppInfoMap,
): string {
  const app = dominantApp(blockApps(block, appInfoMap), block.label.title);
  return cardAccent(app?.color ?? NO_APP_COLOUR);
}

export const endOf = ({
  endTime,
  startTime,
  duration,
}: Pick<ActivitySession, 'endTime' | 'startTime' | 'duration'>): number =>
  endTime || startTime + duration;

/** A busy block has a thousand windows: say how many of each app can be seen. */
export function withWindows(
  apps: readonly BlockApp[],
  sessions: readonly ActivitySession[],
  mostWindows = Infinity,
): BlockAppDetails[] {
  return apps.map((app) => {
    const own = sessions.filter(({ appId }) => appId && appId === app.appId);
    const durations = new Map<string, number>();
    for (const { windowTitle, urlBucket, duration } of own) {
      const title = windowTitle || urlBucket;
      if (title) durations.set(title, (durations.get(title) ?? 0) + duration);
    }
    return {
      ...app,
      startTime: own.length ? Math.min(...own.map(({ startTime }) => startTime)) : null,
      endTime: own.length ? Math.max(...own.map(endOf)) : null,
      subItems: [...durations]
        .sort(([, one], [, other]) => other - one)
        .slice(0, mostWindows)
        .map(([title, duration]) => ({
          title: cleanDisplayTitle(title, app.rawName),
          duration,
        })),
    };
  });
}
