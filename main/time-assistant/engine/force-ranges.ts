import type { TimeRange } from '@common/time-assistant/records/activity';

import { isRun, type SessionRun } from './work-block';

/** What stays one block. */
export interface ForceRange extends TimeRange {
  /** Something was cut where it begins. */
  isExact?: boolean;
}

/** A block that starts this little before a range still belongs to it, unless that is exact. */
const EARLY_MS = 5000;

/** In order, with those that overlap united; ranges that only touch stay apart. */
export function normalizeForceRanges(ranges: readonly TimeRange[]): TimeRange[] {
  const united: TimeRange[] = [];
  for (const { startTime, endTime } of ranges.toSorted((a, b) => a.startTime - b.startTime)) {
    const last = united.at(-1);
    if (last && startTime < last.endTime) last.endTime = Math.max(last.endTime, endTime);
    else united.push({ startTime, endTime });
  }
  return united;
}

/** Which range a time lies in; -1 for none. */
export const forceRangeIndexAt = (ranges: readonly ForceRange[], time: number): number =>
  ranges.findIndex(
    ({ startTime, endTime, isExact }) =>
      time >= startTime - (isExact ? 0 : EARLY_MS) && time < endTime,
  );

/** Cuts a run wherever its sessions enter or leave a range. */
export function splitAtForceEdges(run: SessionRun, ranges: readonly ForceRange[]): SessionRun[] {
  if (ranges.length === 0) return [run];
  const pieces: SessionRun[] = [];
  let begin = 0;
  for (let index = 1; index <= run.length; index += 1) {
    const [previous, session] = [run[index - 1], run[index]];
    const goesOn =
      previous &&
      session &&
      forceRangeIndexAt(ranges, previous.startTime) ===
        forceRangeIndexAt(ranges, session.startTime);
    if (goesOn) continue;
    const piece = run.slice(begin, index);
    if (isRun(piece)) pieces.push(piece);
    begin = index;
  }
  return pieces;
}
