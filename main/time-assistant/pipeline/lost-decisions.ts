import { isLogged } from '@common/time-assistant/logged';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { SuggestedLog, SuggestedLogState, TimeRange } from '@common/time-assistant/records';

import { originalSpanOf, shownSpanOf } from './spans';
import { fits, suggestionFrom, type LaidStates } from './stored-states';

/**
 * The time of suggestions that were logged or got their time by hand. Each stays one block: with work
 * that went on afterwards in it, or a part of it elsewhere, time would be lost or offered twice. The
 * parts of a split suggestion are in one block, since what is stored of them covers its time.
 */
export function settledSpans(states: readonly SuggestedLogState[]): TimeRange[] {
  const secondParts = states.filter(({ splitFromId }) => splitFromId);
  const cuts = new Set(secondParts.map((state) => originalSpanOf(state)?.startTime));
  const settled = states
    .filter((state) => isLogged(state) || state.userEditedTime)
    .flatMap((state) => originalSpanOf(state) ?? [])
    .sort((one, other) => one.startTime - other.startTime);
  const spans: TimeRange[] = [];
  for (const span of settled) {
    const last = spans.at(-1);
    if (last?.endTime === span.startTime && cuts.has(span.startTime)) last.endTime = span.endTime;
    else spans.push({ ...span });
  }
  return spans;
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
