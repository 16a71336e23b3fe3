import { messageOf } from '@common/errors/message-of';
import { isLogged } from '@common/time-assistant/logged';
import { planMergeAroundLogged } from '@common/time-assistant/merge-plan';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type {
  MergeAroundLogged,
  MergeUndo,
  SuggestedLogState,
  WorkBlockMerge,
} from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { log } from '@main/shared/logger';

import { dayOfBlock, findBlock, type Days } from '../days';
import type { Place } from '../pipeline-data';
import { targetOf } from './split-suggestion';
import type { EditParts } from './suggestion-edits';
import { takeOverState } from './take-over-state';

/** A cut this close to where two blocks meet is the cut between them. */
const NEAR_MS = 5000;

const ALREADY_LOGGED =
  "These blocks can't be merged because some of this time has already been logged. Merging wouldn't change what's in Lumivane, so the block would show more time as logged than was really sent.";

/** Joins neighbouring blocks into one for good, and keeps what it takes to undo that. */
export async function mergeWorkBlocks(
  { data, days }: EditParts,
  blockIds: readonly string[],
  { date, accountUuid }: Place,
): Promise<WorkBlockMerge> {
  const [firstId = ''] = blockIds;
  if (blockIds.length < 2) throw new Error('mergeWorkBlocks requires at least 2 block ids');
  const day = dayOfBlock(firstId) ?? date;
  const place = { date: day, accountUuid };
  log('INFO', 'TimeTrackingPipeline', '[mergeWorkBlocks] start', { blockIds, date: day });
  const timeline = await days.getDayTimeline(day, accountUuid);
  const { blocks, first, span } = neighboursAmong(
    timeline,
    namedBlocks(timeline, blockIds, days, place),
  );
  const involved = suggestionsOf(timeline, blocks, span);
  const isLoggedInside = (state: SuggestedLogState): boolean =>
    isLogged(state) && meets(state, span);
  const isTaken =
    involved.some(isLogged) || (await data.getSuggestedLogs(place)).some(isLoggedInside);
  if (isTaken) throw new Error(ALREADY_LOGGED);

  for (const suggestion of involved) await takeOverState(data, suggestion, accountUuid);
  const states = await data.getSuggestedLogs(place);
  const survivorId = `sug-${first.id}`;
  const mergedIds = involved.map(({ id }) => id).filter((id) => id !== survivorId);
  const mergeUndo: MergeUndo = {
    date: day,
    ...span,
    partCount: Math.max(2, blocks.length),
    states: [survivorId, ...mergedIds].map((id) => ({ id, doc: documentOf(states, id) })),
    mergeRanges: (await data.getManualBlockMerges(day, accountUuid)).filter(
      (range) => overlapMs(range, span) > 0,
    ),
    boundaries: boundariesBetween(blocks, await data.getManualBlockBoundaries(day, accountUuid)),
    mergedAt: Date.now(),
  };
  const survivor = {
    id: survivorId,
    accountUuid,
    date: day,
    ...span,
    originalStartTime: span.startTime,
    originalEndTime: span.endTime,
    rawEventIds: blocks.flatMap(({ rawEventIds }) => rawEventIds),
    mergeUndo,
    ...(involved.length > 0 && joinedDecisions(involved, mergedIds, states, span)),
  };

  // What undoes the merge is stored before anything goes.
  await data.upsertSuggestedLogState(survivor);
  for (const time of mergeUndo.boundaries) {
    await data.removeManualBlockBoundary(day, accountUuid, time);
  }
  await data.addManualBlockMerge(day, accountUuid, span.startTime, span.endTime);
  for (const id of mergedIds) await data.clearSuggestedLogStates({ id, accountUuid });
  days.invalidate(day, date);
  log('INFO', 'TimeTrackingPipeline', '[mergeWorkBlocks] done', { survivorId, mergedIds });
  return { primaryId: involved.length > 0 ? survivorId : null, mergedIds };
}

/** The blocks that a page names, as the day has them now; two can have become one. */
const namedBlocks = (
  timeline: DayTimeline,
  blockIds: readonly string[],
  days: Days,
  place: Place,
): WorkBlock[] =>
  [...new Set(blockIds)].flatMap(
    (id) => findBlock(timeline, id, days.shown.block(id, place)) ?? [],
  );

function neighboursAmong(
  { workBlocks }: DayTimeline,
  named: readonly WorkBlock[],
): { blocks: WorkBlock[]; first: WorkBlock; span: TimeRange } {
  const ordered = workBlocks.toSorted((one, other) => one.startTime - other.startTime);
  const blocks = ordered.filter((block) => named.includes(block));
  const [first, last] = [blocks[0], blocks.at(-1)];
  if (!first || !last || named.length < 2) throw new Error('Not enough valid blocks to merge');
  if (ordered.indexOf(last) - ordered.indexOf(first) !== blocks.length - 1) {
    throw new Error('Blocks must be adjacent (no gaps allowed)');
  }
  return { blocks, first, span: { startTime: first.startTime, endTime: last.endTime } };
}

function suggestionsOf(
  { suggestedLogs }: DayTimeline,
  blocks: readonly WorkBlock[],
  span: TimeRange,
): SuggestedLog[] {
  const ids = new Set(blocks.map(({ id }) => id));
  return suggestedLogs.filter(
    (suggestion) =>
      suggestion.workBlockIds.some((id) => ids.has(id)) ||
      (suggestion.surfacedOrphan && overlapMs(suggestion, span) > 0),
  );
}

export const meets = (state: SuggestedLogState, span: TimeRange): boolean =>
  overlapMs({ startTime: state.startTime ?? 0, endTime: state.endTime ?? 0 }, span) > 0;

function documentOf(
  states: readonly SuggestedLogState[],
  id: string,
): MergeUndo['states'][number]['doc'] {
  const state = states.find((one) => one.id === id);
  if (!state) return null;
  const { _id, accountUuid: _account, ...doc } = state;
  return doc;
}

const boundariesBetween = (blocks: readonly WorkBlock[], boundaries: readonly number[]): number[] =>
  boundaries.filter((time) =>
    blocks.some(({ endTime }, index) => {
      const next = blocks[index + 1];
      return next && endTime - NEAR_MS <= time && time <= next.startTime + NEAR_MS;
    }),
  );

/** One suggestion with what had been decided about its parts. */
function joinedDecisions(
  involved: readonly SuggestedLog[],
  mergedIds: readonly string[],
  states: readonly SuggestedLogState[],
  { startTime, endTime }: TimeRange,
): Partial<SuggestedLogState> {
  const source = involved.find(({ projectId }) => projectId) ?? involved[0];
  const isDescribed = states.some(({ id, description }) => id === involved[0]?.id && description);
  return {
    status: !source || source.status === 'discarded' ? 'pending' : source.status,
    ...(source && targetOf(source)),
    ...((involved.length > 1 || isDescribed) && {
      // Both parts of something that was cut have the same.
      description: [...new Set(involved.map(({ description }) => description))]
        .filter(Boolean)
        .join(' · '),
    }),
    duration: endTime - startTime,
    editedDuration: null,
    // Those of the joined block show through.
    sessionIds: [],
    appBreakdown: [],
    mergedFromIds: [...mergedIds],
    mergedIntoId: null,
    discardedAt: null,
    userEditedTime: false,
    editedAt: Date.now(),
  };
}

/** Merges what can be merged of the blocks without touching logged time. */
export async function mergeWorkBlocksAroundLogged(
  parts: EditParts,
  blockIds: readonly string[],
  { date, accountUuid }: Place,
): Promise<MergeAroundLogged> {
  if (blockIds.length < 2) {
    throw new Error('mergeWorkBlocksAroundLogged requires at least 2 block ids');
  }
  const place = { date: dayOfBlock(blockIds[0] ?? '') ?? date, accountUuid };
  const timeline = await parts.days.getDayTimeline(place.date, accountUuid);
  const states = await parts.data.getSuggestedLogs(place);
  const runs = planMergeAroundLogged({
    blocks: [...new Set(namedBlocks(timeline, blockIds, parts.days, place))],
    suggestions: [...timeline.suggestedLogs, ...states],
  });
  if (runs.length === 0) {
    throw new Error('There are no unlogged blocks next to each other to merge.');
  }

  const result: MergeAroundLogged = { merges: [], failed: 0 };
  for (const run of runs) {
    try {
      const { primaryId } = await mergeWorkBlocks(parts, run, place);
      result.merges.push({ blockIds: run, primaryId });
    } catch (error) {
      result.failed += 1;
      log('ERROR', 'TimeTrackingPipeline', '[mergeWorkBlocksAroundLogged] part not merged', {
        run,
        error: messageOf(error),
      });
    }
  }
  parts.days.invalidate(date);
  return result;
}
