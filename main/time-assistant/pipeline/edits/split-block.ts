import { isLogged } from '@common/time-assistant/logged';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLogState, WorkBlockSplit } from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { log } from '@main/shared/logger';

import { dayOfBlock, findBlock, mostOverlapping } from '../days';
import type { AccountId, Place } from '../pipeline-data';
import { originalSpanOf } from '../spans';
import { carriedFrom } from './split-suggestion';
import type { EditParts } from './suggestion-edits';

const SHORTEST_HALF_MS = 60_000;

/** Cuts a work block for good; what was decided about it goes on to both halves. */
export async function splitWorkBlock(
  { data, days }: EditParts,
  blockId: string,
  splitTimestampMs: number,
  { date, accountUuid }: Place,
): Promise<WorkBlockSplit> {
  const day = dayOfBlock(blockId) ?? date;
  log('INFO', 'TimeTrackingPipeline', '[splitWorkBlock] start', {
    blockId,
    splitTimestampMs,
    date: day,
  });
  const timeline = await days.getDayTimeline(day, accountUuid);
  const place = { date: day, accountUuid };
  const block = findBlock(timeline, blockId, days.shown.block(blockId, place));
  if (!block) throw new Error(`Work block ${blockId} not found`);
  const covering = timeline.suggestedLogs.filter(({ workBlockIds }) =>
    workBlockIds.includes(block.id),
  );
  checkSplit(block, splitTimestampMs, covering);

  const source = covering.find(({ projectId }) => projectId) ?? covering[0];
  await forgetEdits({ data, days }, block, covering, place);
  const states = await data.getSuggestedLogs(place);
  const described = new Set(states.flatMap(({ id, description }) => (description ? id : [])));
  const isDescribed = ({ id, storedAs }: SuggestedLog): boolean => described.has(storedAs ?? id);
  const isRival = (suggestion: SuggestedLog): boolean =>
    Boolean(source?.projectId) &&
    (isDescribed(suggestion) ||
      Boolean(suggestion.projectId && suggestion.projectId !== source?.projectId));
  log('INFO', 'TimeTrackingPipeline', '[splitWorkBlock] persisting boundary', {
    splitTimestampMs,
    date: day,
  });
  // What is hidden holds its own end: without, it would take along what was recorded since.
  const edges =
    source?.status === 'discarded'
      ? [block.startTime, block.endTime]
      : edgesToRivals(timeline, block, isRival);
  for (const time of [splitTimestampMs, ...edges]) {
    await data.addManualBlockBoundary(day, accountUuid, time);
  }
  days.invalidate(day, date);

  const { startTime, endTime } = block;
  const first = { startTime, endTime: splitTimestampMs };
  const second = { startTime: splitTimestampMs, endTime };
  await keepWhole({ data, days }, [first, second], place);
  const rebuilt = await days.getDayTimeline(day, accountUuid);
  const blocks = describe(rebuilt.workBlocks);
  log('INFO', 'TimeTrackingPipeline', '[splitWorkBlock] rebuild produced', { blocks });
  const halves = [
    mostOverlapping(rebuilt.suggestedLogs, first),
    mostOverlapping(rebuilt.suggestedLogs, second),
  ] as const;
  if (source) {
    for (const half of new Set(halves)) {
      if (!half || isDecided(half) || isDescribed(half)) continue;
      await data.upsertSuggestedLogState(carriedState(source, half, day, accountUuid));
    }
    days.invalidate(day, date);
  }
  const [firstSuggestionId, secondSuggestionId] = [halves[0]?.id ?? null, halves[1]?.id ?? null];
  log('INFO', 'TimeTrackingPipeline', '[splitWorkBlock] done', {
    firstSuggestionId,
    secondSuggestionId,
  });
  return { splitTimestampMs, firstSuggestionId, secondSuggestionId };
}

/** Halves that would be cut again by themselves stay whole: the person asked for two blocks. */
async function keepWhole(
  { data, days }: EditParts,
  halves: readonly TimeRange[],
  { date, accountUuid }: Place,
): Promise<void> {
  const { workBlocks } = await days.getDayTimeline(date, accountUuid);
  const isWhole = (half: TimeRange): boolean =>
    workBlocks.filter((block) => overlapMs(block, half) > 0).length < 2;
  if (halves.every(isWhole)) return;
  for (const { startTime, endTime } of halves) {
    await data.addManualBlockMerge(date, accountUuid, startTime, endTime);
  }
  days.invalidate(date);
}

/** Where a half would join a neighbour that was decided about, and lose its own project. */
function edgesToRivals(
  { workBlocks, suggestedLogs }: DayTimeline,
  block: WorkBlock,
  isRival: (suggestion: SuggestedLog) => boolean,
): number[] {
  const rivals = suggestedLogs.filter(isRival);
  const hasRival = (neighbour: WorkBlock | undefined): boolean =>
    rivals.some(({ workBlockIds }) => neighbour && workBlockIds.includes(neighbour.id));
  const index = workBlocks.indexOf(block);
  return [
    ...(hasRival(workBlocks[index - 1]) ? [block.startTime] : []),
    ...(hasRival(workBlocks[index + 1]) ? [block.endTime] : []),
  ];
}

function checkSplit(
  { startTime, duration }: WorkBlock,
  time: number,
  covering: readonly SuggestedLog[],
): void {
  const endTime = startTime + duration;
  if (!(startTime < time && time < endTime)) {
    throw new Error('Split timestamp must be strictly between block start and end');
  }
  if (Math.min(time - startTime, endTime - time) < SHORTEST_HALF_MS) {
    throw new Error('Split would leave a half shorter than the minimum block length');
  }
  if (covering.some(isLogged)) {
    throw new Error('Cannot split a work block whose time has already been logged');
  }
}

/** Edits of the whole block would be laid over one of its halves. */
async function forgetEdits(
  { data }: EditParts,
  block: WorkBlock,
  covering: readonly SuggestedLog[],
  { date, accountUuid }: Place,
): Promise<void> {
  const states = await data.getSuggestedLogs({ date, accountUuid });
  const inside = states.filter((state) => state.manualSuggestion && liesWithin(state, block));
  const storedIds = covering.map(({ id, storedAs }) => storedAs ?? id);
  for (const id of new Set([...storedIds, ...inside.map((state) => state.id)])) {
    await data.clearSuggestedLogStates({ id, accountUuid });
  }
}

function liesWithin(
  state: SuggestedLogState | SuggestedLog,
  { startTime, endTime }: TimeRange,
): boolean {
  const span = originalSpanOf(state);
  return span !== null && span.startTime >= startTime && span.endTime <= endTime;
}

/** A half can have joined its neighbour, which keeps what was decided about it. */
const isDecided = ({ projectId, status, storedAs }: SuggestedLog): boolean =>
  Boolean(projectId ?? storedAs) || status !== 'pending';

function carriedState(
  source: SuggestedLog,
  { id, startTime, endTime, duration }: SuggestedLog,
  date: string,
  accountUuid: AccountId,
): SuggestedLogState {
  return {
    id,
    accountUuid,
    date,
    status: source.status === 'logged' ? 'accepted' : source.status,
    ...carriedFrom(source),
    startTime,
    endTime,
    duration,
    originalStartTime: startTime,
    originalEndTime: endTime,
    editedAt: Date.now(),
  };
}

const describe = (blocks: readonly WorkBlock[]) =>
  blocks.map(({ id, startTime, endTime, duration, sessionIds }) => ({
    id,
    startTime,
    endTime,
    duration,
    sessionCount: sessionIds.length,
  }));
