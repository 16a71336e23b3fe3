import type { SuggestedLog } from '@common/time-assistant/records';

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
