import { isLogged } from '@common/time-assistant/logged';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { SuggestedLogState } from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';

import { NO_TIME, originalSpanOf, shownSpanOf } from './spans';
import { fits, suggestionFrom, type LaidStates } from './stored-states';
import { SHORTEST_MS } from './suggestion-generator';

/**
 * The time of suggestions that were logged, hidden or got their time by hand. Each stays one block: with
 * work that went on afterwards in it, or a part of it elsewhere, time would be lost or offered twice.
 */
export function settledSpans(states: readonly SuggestedLogState[]): TimeRange[] {
  const logged = states.filter((state) => isLogged(state) && !hasTimeByHand(state));
  const worked = [...spansByHand(states), ...originalSpansOf(logged)];
  // Overlapping spans are one block, and hidden time would get into the log.
  const hidden = originalSpansOf(states.filter(isHidden)).filter((span) =>
    worked.every((other) => overlapMs(span, other) === 0),
  );
  return [...worked, ...hidden];
}

/**
 * The parts of a split suggestion are in one block, since what is stored of them covers its time. Others
 * that begin where a part ends have no time of their own: they would get that of the whole block.
 */
function spansByHand(states: readonly SuggestedLogState[]): TimeRange[] {
  const secondParts = states.filter(({ splitFromId }) => splitFromId);
  const cuts = new Set(secondParts.map((state) => originalSpanOf(state)?.startTime));
  const decided = originalSpansOf(states.filter(isDecided));
  const ordered = states
    .filter(hasTimeByHand)
    .flatMap((state) => lengthenedSpanOf(state, decided) ?? [])
    .sort((one, other) => one.startTime - other.startTime);
  const spans: TimeRange[] = [];
  for (const span of ordered) {
    const last = spans.at(-1);
    if (last?.endTime === span.startTime && cuts.has(span.startTime)) last.endTime = span.endTime;
    else spans.push(span);
  }
  return spans;
}

/** What somebody added to a suggestion's time is in it, as far as nobody has decided about that. */
function lengthenedSpanOf(
  state: SuggestedLogState,
  decided: readonly TimeRange[],
): TimeRange | null {
  const original = originalSpanOf(state);
  const shown = shownSpanOf(state);
  // To another time of the day it takes nothing along.
  if (!original || !shown || overlapMs(original, shown) === 0) return original;
  const { startTime, endTime } = original;
  const endBefore = decided.map((span) => span.endTime).filter((time) => time < endTime);
  const startAfter = decided.map((span) => span.startTime).filter((time) => time > startTime);
  return {
    startTime: Math.min(startTime, Math.max(shown.startTime, ...endBefore)),
    endTime: Math.max(endTime, Math.min(shown.endTime, ...startAfter)),
  };
}

const hasTimeByHand = ({ userEditedTime }: SuggestedLogState): boolean => userEditedTime === true;

const originalSpansOf = (states: readonly SuggestedLogState[]): TimeRange[] =>
  states.flatMap((state) => originalSpanOf(state) ?? []);

const isWorked = (state: SuggestedLogState): boolean => isLogged(state) || hasTimeByHand(state);

const isHidden = (state: SuggestedLogState): boolean =>
  state.status === 'discarded' && !isWorked(state);

const isDecided = (state: SuggestedLogState): boolean =>
  isWorked(state) || isHidden(state) || isAssigned(state);

/** What it takes to keep to decisions although the day's activity looks different by now. */
export interface Hold {
  /** Where one suggestion ends and another begins. */
  edges: readonly number[];
  /** What stays one block, as it was when somebody decided about it. */
  spans: readonly TimeRange[];
}

/** What a day needs beside what it was held by already. */
export function furtherHold(laid: LaidStates, held: Hold): Hold {
  const edges = [...startsOfRivals(laid), ...startsOfAssigned(laid)];
  const isHeld = ({ startTime }: TimeRange): boolean =>
    held.spans.some((span) => span.startTime === startTime);
  return {
    edges: edges.filter((time) => !held.edges.includes(time)),
    spans: tornAssigned(laid).filter((span) => !isHeld(span)),
  };
}

/**
 * Where the later of two suggestions begins that somebody decided on one by one and whose activity has
 * grown together since: only one of the decisions would find its place. The later one may go on growing.
 */
const startsOfRivals = ({ suggestions, met, unmet }: LaidStates): number[] =>
  unmet
    .filter((state) => isDecision(state) && !isSuperseded(state, met))
    .flatMap((state) =>
      suggestions
        .filter((suggestion) => fits(state, suggestion))
        .map((suggestion) => Math.max(startOf(state), startOf(stateOf(suggestion, met)))),
    );

const startOf = (state: SuggestedLogState | undefined): number =>
  (state && originalSpanOf(state)?.startTime) ?? 0;

const stateOf = (
  { id, storedAs }: SuggestedLog,
  met: readonly SuggestedLogState[],
): SuggestedLogState | undefined => met.find((state) => state.id === (storedAs ?? id));

/**
 * Where work with a project or a description begins that has grown together with earlier work: that was
 * another suggestion, and isn't the project's.
 */
const startsOfAssigned = (laid: LaidStates): number[] =>
  growingAssigned(laid)
    .filter(({ span, suggestion }) => span.startTime - suggestion.startTime >= SHORTEST_MS)
    .map(({ span }) => span.startTime);

/** The time of suggestions of which a part would lose what it was assigned to. */
const tornAssigned = (laid: LaidStates): TimeRange[] =>
  growingAssigned(laid)
    .filter(({ span, suggestion, state }) => {
      const lostMs = span.endTime - span.startTime - overlapMs(span, suggestion);
      const meets = (other: SuggestedLogState): boolean =>
        other !== state && overlapMs(originalSpanOf(other) ?? NO_TIME, span) > 0;
      return lostMs >= SHORTEST_MS && !laid.met.some(meets);
    })
    .map(({ span }) => span);

/** They go on growing until they are logged, hidden or get their time by hand. */
const growingAssigned = ({ suggestions, met }: LaidStates) =>
  met
    .filter((state) => isAssigned(state) && !isWorked(state) && !isHidden(state))
    .flatMap((state) => {
      const span = originalSpanOf(state);
      const suggestion = suggestions.find(({ id, storedAs }) => (storedAs ?? id) === state.id);
      return span && suggestion ? [{ state, span, suggestion }] : [];
    });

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
  hasOwnTime(state) || (state.status !== 'discarded' && (isLogged(state) || isAssigned(state)));

const isAssigned = ({ projectId, description }: SuggestedLogState): boolean =>
  Boolean(projectId) || Boolean(description);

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
