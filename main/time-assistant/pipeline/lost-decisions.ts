import { isLogged } from '@common/time-assistant/logged';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { SuggestedLog, SuggestedLogState } from '@common/time-assistant/records';

import { originalSpanOf, shownSpanOf } from './spans';
import { fits, suggestionFrom, type LaidStates } from './stored-states';

/**
 * Where time begins and ends that was logged or set by hand. Work that went on afterwards would
 * otherwise join it, and be lost. Between the two parts of a split suggestion there is no edge: what
 * is stored of the second part covers its time.
 */
export function edgesOfSettled(states: readonly SuggestedLogState[]): number[] {
  const splits = states.filter(({ splitFromId }) => splitFromId).map(originalSpanOf);
  const isSplit = (time: number): boolean => splits.some((span) => span?.startTime === time);
  return states
    .filter((state) => isLogged(state) || state.userEditedTime)
    .flatMap(edgesOf)
    .filter((time) => !isSplit(time));
}

/**
 * The edges of suggestions that somebody decided on one by one and whose activity has grown together
 * since: only one of the decisions would find its place.
 */
export const edgesOfRivals = ({ suggestions, met, unmet }: LaidStates): number[] =>
  unmet
    .filter((state) => isDecision(state) && !isSuperseded(state, met))
    .filter((state) => suggestions.some((suggestion) => fits(state, suggestion)))
    .flatMap(edgesOf);

function edgesOf(state: SuggestedLogState): number[] {
  const span = originalSpanOf(state);
  return span ? [span.startTime, span.endTime] : [];
}

/** Edited suggestions that their day no longer has: what somebody decided doesn't vanish. */
export const surfacedOrphans = ({ met, unmet }: LaidStates, date: string): SuggestedLog[] =>
  unmet
    .filter((state) => hasOwnTime(state) || (isDecision(state) && !isSuperseded(state, met)))
    .flatMap((state) => {
      const span = shownSpanOf(state);
      if (!span) return [];
      const duration = span.endTime - span.startTime;
      const suggestion = suggestionFrom({ ...state, ...span, duration }, date);
      return [{ ...suggestion, manualSuggestion: false, surfacedOrphan: true }];
    });

const hasOwnTime = ({ status, mergedFromIds, userEditedTime }: SuggestedLogState): boolean =>
  status !== 'discarded' && Boolean(mergedFromIds?.length || userEditedTime);

/** Whether somebody put something into a suggestion that would be lost with it. */
const isDecision = (state: SuggestedLogState): boolean =>
  hasOwnTime(state) ||
  (state.status !== 'discarded' &&
    Boolean(isLogged(state) || state.projectId || state.description));

/** Whether another decision was made about the same time. */
function isSuperseded(state: SuggestedLogState, met: readonly SuggestedLogState[]): boolean {
  const span = originalSpanOf(state);
  if (!span) return true;
  const half = (span.endTime - span.startTime) / 2;
  return met.some((other) => {
    const otherSpan = originalSpanOf(other);
    return otherSpan !== null && overlapMs(span, otherSpan) > half;
  });
}
