import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { clockAt, whenClocksShow } from '@common/time/local-day';
import { clockSpan } from '../../shared/clock-span';
import type { SplitRequest } from '../../shared/records';
import { endOf } from './block-apps';

const MINUTE_MS = 60_000;
/** Of a block that can be split. */
const LEAST_LENGTH_MS = 10 * MINUTE_MS;
/** Of either half. */
const LEAST_HALF_MS = 5 * MINUTE_MS;
/** How far from the pointer a place to cut may lie. */
const REACH_MS = 6 * MINUTE_MS;
/** The end of a session this close to a quarter of an hour is what somebody means by it. */
const SAME_PLACE_MS = 90_000;
const QUARTER_MS = 15 * MINUTE_MS;

type Span = Pick<WorkBlock, 'startTime' | 'duration'>;

export const isSplittable = ({ duration }: Span): boolean => duration >= LEAST_LENGTH_MS;

/** The time at a share of the block's card. */
export function timeAtShare({ startTime, duration }: Span, share: number): number {
  const { from, length } = clockSpan(startTime, startTime + duration);
  return whenClocksShow(Math.round(from + share * length), startTime);
}

export function shareAtTime({ startTime, duration }: Span, time: number): number {
  const { from, length } = clockSpan(startTime, startTime + duration);
  return (clockAt(time) - from) / length;
}

/** The quarters of the hour before and after, on this computer's clock. */
function quartersAround(time: number): number[] {
  const quarter = new Date(time);
  quarter.setMinutes(Math.floor(quarter.getMinutes() / 15) * 15, 0, 0);
  return [quarter.getTime(), quarter.getTime() + QUARTER_MS];
}

/**
 * Where a block is cut for somebody who points at a time: at the nearest quarter of the hour or change
 * of window, and not too close to either end. Null where there is none.
 */
export function findSplitPoint(
  block: Span,
  sessions: readonly ActivitySession[],
  pointedAt: number,
): number | null {
  const earliest = block.startTime + LEAST_HALF_MS;
  const latest = block.startTime + block.duration - LEAST_HALF_MS;
  const distance = (time: number): number => Math.abs(time - pointedAt);
  const inReach = (times: readonly number[]): number[] =>
    times
      .filter((time) => time >= earliest && time <= latest && distance(time) <= REACH_MS)
      .sort((one, other) => distance(one) - distance(other));

  const edges = inReach(sessions.flatMap((session) => [session.startTime, endOf(session)]));
  const [quarter] = inReach(quartersAround(pointedAt));
  const [edge] = edges;
  if (quarter === undefined) return edge ?? null;
  if (edge !== undefined && distance(edge) < distance(quarter)) return edge;
  return edges.find((time) => Math.abs(time - quarter) <= SAME_PLACE_MS) ?? quarter;
}

export function splitRequest(
  { id, startTime, duration }: Span & Pick<WorkBlock, 'id'>,
  at: number,
  blockLabel: string,
): SplitRequest {
  const end = startTime + duration;
  return {
    blockId: id,
    splitTimestampMs: at,
    firstStart: startTime,
    firstEnd: at,
    firstDurationMs: at - startTime,
    secondStart: at,
    secondEnd: end,
    secondDurationMs: end - at,
    blockLabel,
  };
}
