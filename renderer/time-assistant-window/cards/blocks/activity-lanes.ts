import { normalizeAppId, resolveAppId } from '@common/time-assistant/catalogue/apps';
import type { AppInfo } from '@common/time-assistant/records/capture';
import { APP_LANE_PALETTE } from '../../timeline/canvas/app-summary';
import type { ActivitySegment } from '../../timeline/records';

export const LANE_WIDTH = 32;
/** Left and right of the bars in a lane. */
const BAR_MARGIN = 3;
export const BAR_WIDTH = LANE_WIDTH - 2 * BAR_MARGIN;
const LEAST_BAR_HEIGHT = 2;

/** The sessions of one app, in the order in which they are drawn. */
export interface ActivityLane {
  appId: string;
  left: number;
  colour: string;
  segments: ActivitySegment[];
  /** Of its highest bar. */
  reach: number;
}

function appColour(
  appId: string,
  place: number,
  appInfoMap: Readonly<Record<string, AppInfo>>,
): string {
  for (const [name, { dominantColor }] of Object.entries(appInfoMap)) {
    if (!dominantColor) continue;
    const id = normalizeAppId(name);
    if (id === appId || resolveAppId(id) === appId) return dominantColor;
  }
  return APP_LANE_PALETTE[place % APP_LANE_PALETTE.length] ?? APP_LANE_PALETTE[0];
}

/** A lane for each app; the one with the most time comes first. */
export function activityLanes(
  segments: readonly ActivitySegment[],
  appInfoMap: Readonly<Record<string, AppInfo>>,
): ActivityLane[] {
  const apps = new Map<string, ActivitySegment[]>();
  for (const segment of segments) {
    const own = apps.get(segment.appId);
    if (own) own.push(segment);
    else apps.set(segment.appId, [segment]);
  }
  return [...apps]
    .map(([appId, own]) => ({
      appId,
      segments: own.sort((one, other) => one.y - other.y),
      total: own.reduce((sum, { durationMs }) => sum + (durationMs || 0), 0),
    }))
    .sort((one, other) => other.total - one.total)
    .map(({ appId, segments: own }, place) => ({
      appId,
      left: place * LANE_WIDTH + BAR_MARGIN,
      colour: appColour(appId, place, appInfoMap),
      segments: own,
      reach: own.reduce((highest, segment) => Math.max(highest, barHeight(segment)), 0),
    }));
}

export const barHeight = ({ height }: Pick<ActivitySegment, 'height'>): number =>
  Math.max(height, LEAST_BAR_HEIGHT);

export function barOpacity({
  isMicro,
  isTentative,
}: Pick<ActivitySegment, 'isMicro' | 'isTentative'>): number {
  if (isMicro) return 0.25;
  return isTentative ? 0.35 : 0.55;
}

/** The bar at a point of the strip; of two that overlap, the one drawn last. */
export function segmentAt(
  lanes: readonly ActivityLane[],
  x: number,
  y: number,
): { lane: ActivityLane; segment: ActivitySegment } | null {
  const lane = lanes[Math.floor(x / LANE_WIDTH)];
  if (!lane || x < lane.left || x >= lane.left + BAR_WIDTH) return null;
  let from = 0;
  let to = lane.segments.length;
  while (from < to) {
    const middle = (from + to) >> 1;
    if ((lane.segments[middle]?.y ?? 0) <= y) from = middle + 1;
    else to = middle;
  }
  for (let index = from - 1; index >= 0; index -= 1) {
    const segment = lane.segments[index];
    if (!segment || y - segment.y >= lane.reach) return null;
    if (y < segment.y + barHeight(segment)) return { lane, segment };
  }
  return null;
}
