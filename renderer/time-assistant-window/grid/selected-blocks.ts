import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import type { SplitRequest } from '../shared/records';
import type { GridEntry } from './records';

const LEAST_SPLIT_MS = 120_000;

/** The work blocks of some rows, by their start. */
export function blocksOf(
  entries: readonly GridEntry[],
  workBlocks: readonly WorkBlock[],
): WorkBlock[] {
  const ids = new Set(
    entries.flatMap((entry) => (entry.type === 'log' ? entry.log.workBlockIds : [])),
  );
  return workBlocks
    .filter(({ id }) => ids.has(id))
    .sort((one, other) => one.startTime - other.startTime);
}

/** Only suggestions of neighbouring blocks can become one. */
export function canMergeRows(
  entries: readonly GridEntry[],
  workBlocks: readonly WorkBlock[],
): boolean {
  const isMergeable = ({ type, status }: GridEntry): boolean =>
    type === 'log' && status !== 'discarded';
  if (entries.length < 2 || !entries.every(isMergeable)) return false;
  const blocks = blocksOf(entries, workBlocks);
  const [first, last] = [blocks[0], blocks.at(-1)];
  if (!first || !last || first === last) return false;
  const between = workBlocks.filter(
    ({ startTime }) => startTime >= first.startTime && startTime <= last.startTime,
  );
  return between.length === blocks.length;
}

export function canSplitRow(entry: GridEntry | undefined): boolean {
  if (entry?.type !== 'log' || entry.status === 'logged' || entry.status === 'discarded') {
    return false;
  }
  return entry.endTime - entry.startTime >= LEAST_SPLIT_MS;
}

/** Cuts the work block of a suggestion in two halves; null when it has none. */
export function splitAtMiddle(
  log: SuggestedLog,
  workBlocks: readonly WorkBlock[],
): SplitRequest | null {
  const block = workBlocks.find(({ id }) => log.workBlockIds.includes(id));
  if (!block) return null;
  const { id: blockId, startTime: firstStart, duration } = block;
  const secondEnd = firstStart + duration;
  const middle = Math.round((firstStart + secondEnd) / 2);
  return {
    blockId,
    splitTimestampMs: middle,
    firstDurationMs: middle - firstStart,
    secondDurationMs: secondEnd - middle,
    firstStart,
    firstEnd: middle,
    secondStart: middle,
    secondEnd,
    blockLabel: log.label || log.description || 'Untitled',
  };
}
