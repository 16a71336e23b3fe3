import { clampToDay } from '@common/time-assistant/recorded-time';
import { durationMsToMinutes } from '@common/time/minutes-text';
import { DRAG_THRESHOLD_PX, MIN_MINUTES, SNAP_MINUTES } from './constants';
import type { DragKind } from './records';

const MINUTE_MS = 60_000;
const STEP_MS = SNAP_MINUTES * MINUTE_MS;
const LEAST_MS = MIN_MINUTES * MINUTE_MS;
/** Also on the days when the clock changes. */
const DAY_MS = 86_400_000;

/** Milliseconds, and whole minutes of length. */
export interface DraggedTimes {
  startTs: number;
  endTs: number;
  minutes: number;
}

interface Drag {
  kind: DragKind;
  /** The times before the drag. */
  startTs: number;
  minutes: number;
  /** How far the pointer has travelled down. */
  deltaPx: number;
  /** Local midnight of the day that the entry stays in. */
  dayStartTs: number;
  pixelsPerMinute?: number;
}

export const snapToGrid = (timestamp: number): number => Math.round(timestamp / STEP_MS) * STEP_MS;

export const isDrag = (distancePx: number): boolean => Math.abs(distancePx) >= DRAG_THRESHOLD_PX;

/** The times that an entry would get. What snaps is the time of day, not how far it has moved. */
export function computeDrag(drag: Drag): DraggedTimes {
  const { kind, startTs, minutes, deltaPx, dayStartTs, pixelsPerMinute = 2 } = drag;
  const endTs = startTs + minutes * MINUTE_MS;
  const shift = (deltaPx / pixelsPerMinute) * MINUTE_MS;
  if (snapToGrid(shift) === 0) return { startTs, endTs, minutes };
  const dayEndTs = dayStartTs + DAY_MS;

  if (kind === 'move') {
    const latest = dayEndTs - (endTs - startTs);
    const start = clampToDay(snapToGrid(startTs + shift), dayStartTs, latest);
    return { startTs: start, endTs: start + (endTs - startTs), minutes };
  }
  if (kind === 'resize-bottom') {
    const end = clampToDay(snapToGrid(endTs + shift), startTs + LEAST_MS, dayEndTs);
    return spanOf(startTs, end);
  }
  const start = clampToDay(snapToGrid(startTs + shift), dayStartTs, endTs - LEAST_MS);
  return spanOf(start, endTs);
}

function spanOf(startTs: number, endTs: number): DraggedTimes {
  const minutes = durationMsToMinutes(endTs - startTs);
  return { startTs, endTs: startTs + minutes * MINUTE_MS, minutes };
}

/** What a drag changes about a time log. */
export function dragChanges(
  kind: DragKind,
  before: DraggedTimes,
  after: DraggedTimes,
): { start?: number; minutes?: number } {
  return {
    ...(kind !== 'resize-bottom' && after.startTs !== before.startTs && { start: after.startTs }),
    ...(kind !== 'move' && after.minutes !== before.minutes && { minutes: after.minutes }),
  };
}

/** What takes it back, whatever the time log says by then. */
export function undoChanges(
  kind: DragKind,
  { startTs, minutes }: DraggedTimes,
): { start?: number; minutes?: number } {
  return {
    ...(kind !== 'resize-bottom' && { start: startTs }),
    ...(kind !== 'move' && { minutes }),
  };
}
