import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';

import type { AccountId, PipelineData } from '../pipeline-data';

/**
 * A suggestion whose first activity has changed has another id than when it was edited. Before the
 * next edit, what is stored moves to the new id: in two halves neither would be complete.
 */
export async function takeOverState(
  data: PipelineData,
  { id, storedAs }: SuggestedLog,
  accountUuid: AccountId,
): Promise<void> {
  if (!storedAs) return;
  const [former] = await data.getSuggestedLogs({ id: storedAs, accountUuid });
  if (!former) return;
  const { _id, ...state } = former;
  // A merge can be undone only where it was made.
  await data.upsertSuggestedLogState({ ...state, id, mergeUndo: null });
  await data.clearSuggestedLogStates({ id: storedAs, accountUuid });
}

/**
 * Where a block was cut, its first part has the id that the edits of another part are stored under. An
 * edit of the first part would be laid over them, so they move first. Answers whether any did.
 */
export async function moveDisplacedStates(
  data: PipelineData,
  { workBlocks, suggestedLogs }: DayTimeline,
  accountUuid: AccountId,
): Promise<boolean> {
  const ids = new Set(workBlocks.map(({ id }) => `sug-${id}`));
  let displaced = suggestedLogs.filter(({ storedAs }) => storedAs && ids.has(storedAs));
  const hasDisplaced = displaced.length > 0;
  while (displaced.length > 0) {
    const isFree = ({ id }: SuggestedLog): boolean =>
      displaced.every(({ storedAs }) => storedAs !== id);
    const next = displaced.find(isFree) ?? displaced[0];
    if (next) await takeOverState(data, next, accountUuid);
    displaced = displaced.filter((suggestion) => suggestion !== next);
  }
  return hasDisplaced;
}
