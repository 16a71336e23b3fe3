import type { TimeRange } from '@common/time-assistant/records/activity';
import type { ManualMergeRange } from '@common/time-assistant/records/edits';

/** Touching ranges don't overlap. */
function overlap(a: TimeRange, b: TimeRange): boolean {
  return a.startTime < b.endTime && a.endTime > b.startTime;
}

function byStart(a: TimeRange, b: TimeRange): number {
  return a.startTime - b.startTime;
}

/**
 * The ranges with one more. It widens the first range that it overlaps and leaves later ones as
 * they are. Null when the very range is there already.
 */
export function withRange(
  ranges: readonly ManualMergeRange[],
  added: TimeRange,
  now: number,
): ManualMergeRange[] | null {
  const isThere = ranges.some(
    ({ startTime, endTime }) => startTime === added.startTime && endTime === added.endTime,
  );
  if (isThere) return null;
  const first = ranges.findIndex((range) => overlap(range, added));
  if (first === -1) return [...ranges, { ...added, createdAt: now }].sort(byStart);
  return ranges
    .map((range, index) =>
      index === first
        ? {
            ...range,
            startTime: Math.min(range.startTime, added.startTime),
            endTime: Math.max(range.endTime, added.endTime),
          }
        : range,
    )
    .sort(byStart);
}

/** The ranges with those that overlap the span replaced. */
export function withSpanReplaced(
  ranges: readonly ManualMergeRange[],
  span: TimeRange,
  replacements: readonly ManualMergeRange[],
): ManualMergeRange[] {
  return [...ranges.filter((range) => !overlap(range, span)), ...replacements].sort(byStart);
}
