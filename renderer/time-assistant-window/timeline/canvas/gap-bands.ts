import type { TimeRange } from '@common/time-assistant/records/activity';
import type { TimelineGap } from '@common/time-assistant/records/day';
import type { TimelineGeometry } from '../useTimelineGeometry';

/** Shorter ones tell nothing. */
const LEAST_GAP_MS = 180_000;
const LEAST_PX = 2;

/** The gaps that are drawn: not those that a work block spans. */
export function bandsOfGaps(
  gaps: readonly TimelineGap[],
  workBlocks: readonly TimeRange[],
  { boxOf }: Pick<TimelineGeometry, 'boxOf'>,
): { top: number; height: number; duration: number }[] {
  return gaps
    .filter(
      ({ duration, startTime, endTime }) =>
        duration >= LEAST_GAP_MS &&
        !workBlocks.some((block) => block.startTime <= startTime && block.endTime >= endTime),
    )
    .map(({ startTime, endTime, duration }) => {
      const { top, height } = boxOf(startTime, endTime);
      return { top, height: Math.max(LEAST_PX, height), duration };
    });
}
