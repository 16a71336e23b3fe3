import { isLogged } from '@common/time-assistant/logged';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { SuggestedLog, SuggestedLogState, TimeRange } from '@common/time-assistant/records';

import { originalSpanOf } from './spans';

const SHORTEST_MANUAL_MS = 300_000;

export interface LaidStates {
  suggestions: SuggestedLog[];
  /** The edits that found their suggestion, and those that didn't. */
  met: SuggestedLogState[];
  unmet: SuggestedLogState[];
}

/**
 * Lays the stored edits over a day's fresh suggestions. A suggestion may have got another id or
 * other times since it was edited, so its events and its time count as well.
 */
export function layStates(
  fresh: readonly SuggestedLog[],
  states: readonly SuggestedLogState[],
): LaidStates {
  const unmet = new Set(states.filter((state) => !isManual(state)));
  const met: SuggestedLogState[] = [];
  const splitIds = new Set(states.filter(isManual).map(({ splitFromId }) => splitFromId));
  const suggestions = fresh.map((suggestion) => {
    const state = findState(suggestion, [...unmet]);
    if (!state) return suggestion;
    unmet.delete(state);
    met.push(state);
    const laid = withState(suggestion, state);
    if (state.id !== suggestion.id) return { ...laid, storedAs: state.id };
    const canUnmerge = state.mergeUndo && !splitIds.has(suggestion.id) && !isLogged(laid);
    return canUnmerge ? { ...laid, mergedPartCount: state.mergeUndo?.partCount || 2 } : laid;
  });
  return { suggestions, met, unmet: [...unmet] };
}

const isManual = ({ manualSuggestion }: SuggestedLogState): boolean => manualSuggestion === true;

function findState(
  suggestion: SuggestedLog,
  states: readonly SuggestedLogState[],
): SuggestedLogState | undefined {
  const own = states.find(({ id }) => id === suggestion.id);
  if (own || states.length === 0) return own;
  const events = new Set(suggestion.rawEventIds);
  return (
    states.find((state) => sharesEvents(state, events)) ??
    states.find((state) => sharesTime(state, suggestion))
  );
}

/** Whether an edit fits a suggestion, be it under another id. */
export const fits = (state: SuggestedLogState, suggestion: SuggestedLog): boolean =>
  findState(suggestion, [state]) !== undefined;

function sharesEvents({ rawEventIds }: SuggestedLogState, events: ReadonlySet<string>): boolean {
  if (!rawEventIds?.length || events.size === 0) return false;
  return rawEventIds.filter((id) => events.has(id)).length / rawEventIds.length > 0.5;
}

function sharesTime(state: SuggestedLogState, suggestion: TimeRange): boolean {
  const span = originalSpanOf(state);
  if (!span) return false;
  return overlapMs(span, suggestion) / (span.endTime - span.startTime) > 0.5;
}

function withState(suggestion: SuggestedLog, state: SuggestedLogState): SuggestedLog {
  const { loggedProject, appBreakdown, sessionIds } = state;
  return {
    ...suggestion,
    ...(state.status && { status: state.status }),
    ...editedTimes(state),
    ...setFields(state),
    ...(loggedProject && { loggedProject }),
    ...(appBreakdown?.length && { appBreakdown }),
    ...(sessionIds?.length && { sessionIds }),
  };
}

function editedTimes(state: SuggestedLogState): Partial<SuggestedLog> {
  const { startTime, endTime, originalStartTime, originalEndTime, editedDuration } = state;
  if (!state.userEditedTime || !startTime || !endTime || !originalStartTime) return {};
  const duration = endTime - startTime;
  // Merges of earlier versions marked their own span, to the millisecond, as the user's.
  const isOwnSpan = state.mergedFromIds?.length && !isLogged(state) && duration % 60_000 !== 0;
  if (isOwnSpan) return {};
  return {
    startTime,
    endTime,
    duration,
    originalStartTime,
    originalEndTime,
    ...(editedDuration && { editedDuration }),
  };
}

const TARGET_FIELDS = [
  'description',
  'projectId',
  'projectName',
  'taskId',
  'taskName',
  'billable',
  'timeLogId',
] as const;

const setFields = (state: SuggestedLogState): Partial<SuggestedLog> =>
  Object.fromEntries(
    TARGET_FIELDS.flatMap((field) => (state[field] == null ? [] : [[field, state[field]]])),
  );

/** Second halves of splits, which no block of activity stands behind. */
export const manualSuggestions = (
  states: readonly SuggestedLogState[],
  date: string,
): SuggestedLog[] =>
  states
    .filter(isManual)
    .filter((state) => state.splitFromId || durationOf(state) >= SHORTEST_MANUAL_MS)
    .map((state) => ({ ...suggestionFrom(state, date), manualSuggestion: true }));

const durationOf = ({ duration, startTime = 0, endTime = 0 }: SuggestedLogState): number =>
  duration ?? endTime - startTime;

/** A suggestion that consists of its edits alone. */
export function suggestionFrom(state: SuggestedLogState, date: string): SuggestedLog {
  const { startTime = 0, endTime = 0 } = state;
  return {
    id: state.id,
    date,
    accountUuid: state.accountUuid,
    splitFromId: state.splitFromId ?? null,
    status: state.status ?? 'pending',
    description: state.description ?? '',
    category: state.category ?? 'other',
    confidence: state.confidence ?? 'medium',
    confidenceScore: state.confidenceScore ?? 0.5,
    label: state.label ?? null,
    startTime,
    endTime,
    duration: durationOf(state),
    editedDuration: state.editedDuration ?? null,
    sessionIds: state.sessionIds ?? [],
    workBlockIds: state.workBlockIds ?? [],
    appBreakdown: state.appBreakdown ?? [],
    backgroundSpans: state.backgroundSpans ?? [],
    rawEventIds: state.rawEventIds ?? [],
    projectId: state.projectId ?? null,
    projectName: state.projectName ?? null,
    taskId: state.taskId ?? null,
    taskName: state.taskName ?? null,
    billable: state.billable ?? false,
    timeLogId: state.timeLogId ?? null,
    ...(state.loggedProject && { loggedProject: state.loggedProject }),
    originalStartTime: state.originalStartTime ?? startTime,
    originalEndTime: state.originalEndTime ?? endTime,
  };
}
