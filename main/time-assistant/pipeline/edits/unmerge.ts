import { isLogged } from '@common/time-assistant/logged';
import type { Unmerge } from '@common/time-assistant/records/edits';
import { log } from '@main/shared/logger';

import { findSuggestion } from '../days';
import type { Place } from '../pipeline-data';
import { meets } from './merge-blocks';
import type { EditParts } from './suggestion-edits';

/** Takes a merge back: blocks, cuts and decisions are as they were before it. */
export async function unmergeSuggestion(
  { data, days }: EditParts,
  id: string,
  { date, accountUuid }: Place,
): Promise<Unmerge> {
  const place = { date, accountUuid };
  const { date: foundOn, current } = await findSuggestion({ data, days }, id, place);
  const [state] = await data.getSuggestedLogs({ id, accountUuid });
  const undo = state?.mergeUndo;
  const day = undo?.date ?? state?.date ?? foundOn;
  const states = await data.getSuggestedLogs({ date: day, accountUuid });
  const wasSplit = states.some((one) => one.manualSuggestion && one.splitFromId === id);
  if (!undo || !current || wasSplit) {
    throw new Error(
      "This block can't be unmerged: it wasn't merged here, or it has been split since.",
    );
  }
  const span = { startTime: undo.startTime, endTime: Math.max(undo.endTime, current.endTime) };
  const isLoggedInside = states.some((one) => isLogged(one) && meets(one, span));
  if (isLogged(state) || isLogged(current) || isLoggedInside) {
    throw new Error("This block can't be unmerged because its time has already been logged.");
  }

  const { startTime, endTime, mergeRanges, boundaries } = undo;
  await data.replaceManualBlockMergesWithin(day, accountUuid, startTime, endTime, mergeRanges);
  for (const time of boundaries) await data.addManualBlockBoundary(day, accountUuid, time);
  // The survivor holds what undoes the merge, so it goes last.
  const parts = [
    ...undo.states.filter((part) => part.id !== id),
    ...undo.states.filter((part) => part.id === id),
  ];
  for (const part of parts) {
    await data.clearSuggestedLogStates({ id: part.id, accountUuid });
    if (part.doc) await data.upsertSuggestedLogState({ ...part.doc, id: part.id, accountUuid });
  }
  days.invalidate(day, foundOn, date);
  const partIds = parts.map((part) => part.id);
  log('INFO', 'TimeTrackingPipeline', '[unmergeSuggestion] done', { date: day, partIds });
  return { date: day, partIds };
}
