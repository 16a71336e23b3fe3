import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimelineGap } from '@common/time-assistant/records/day';
import type { Timelog } from '../window/records';
import type { GridEntry, GridFilter, GridGap, GridSort } from './records';

const LEAST_GAP_MS = 180_000;
const GAP_FILTERS: readonly GridFilter[] = ['all', 'pending', 'accepted'];

interface GapInputs {
  filter: GridFilter;
  sort: GridSort;
  gaps: readonly TimelineGap[];
  timelogs: readonly Timelog[];
}

export const gapDuration = ({ duration, startTime, endTime }: TimelineGap): number =>
  duration || endTime - startTime;

/** Whether logged time covers half of it, or more. */
function isGapLogged(gap: TimelineGap, timelogs: readonly Timelog[]): boolean {
  const length = gap.endTime - gap.startTime;
  if (length <= 0) return false;
  const covered = timelogs.reduce((sum, timelog) => sum + overlapMs(gap, timelog), 0);
  return covered / length >= 0.5;
}

/** The rows with the gaps between them, where their order is that of the day. */
export function withGaps(
  entries: readonly GridEntry[],
  { filter, sort, gaps, timelogs }: GapInputs,
): (GridEntry | GridGap)[] {
  if (sort !== 'time' || !GAP_FILTERS.includes(filter)) return [...entries];
  const queue = [...gaps].sort((one, other) => one.startTime - other.startTime);
  return entries.flatMap((entry, index) => {
    const next = entries[index + 1];
    if (!next) return [entry];
    const passed = queue.findIndex(({ endTime }) => endTime > next.startTime);
    const between = queue
      .splice(0, passed < 0 ? queue.length : passed)
      .filter((gap) => gap.startTime >= entry.endTime && gapDuration(gap) >= LEAST_GAP_MS);
    return [
      entry,
      ...between.map((gap) => ({
        id: `gap-${gap.startTime}`,
        type: 'gap' as const,
        gap,
        isLogged: isGapLogged(gap, timelogs),
      })),
    ];
  });
}
