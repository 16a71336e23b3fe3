import { isLogged } from '@common/time-assistant/logged';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { SuggestedLogState } from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';

import { NO_TIME, originalSpanOf, shownSpanOf } from './spans';

const SHORTEST_MANUAL_MS = 300_000;

export interface LaidStates {
  suggestions: SuggestedLog[];
  /** The edits that are or found a suggestion, and those that didn't. */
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
  const parts = states.filter(isOffered);
  const met = [...parts];
  const splitIds = new Set(parts.map(({ splitFromId }) => splitFromId));
  const suggestions = fresh.flatMap((suggestion) => {
    const state = findState(suggestion, [...unmet]);
    // The time of a split's parts is theirs, also once it has become a block of its own.
    if (!state) return isTaken(suggestion, parts) ? [] : [suggestion];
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

/** Whether what is left of a suggestion's time wouldn't be one. */
function isTaken(suggestion: SuggestedLog, parts: readonly SuggestedLogState[]): boolean {
  // What somebody took off a part by hand isn't offered again.
  const taken = parts.map((part) =>
    Math.max(
      overlapMs(shownSpanOf(part) ?? NO_TIME, suggestion),
      overlapMs(originalSpanOf(part) ?? NO_TIME, suggestion),
    ),
  );
  const left = taken.reduce((rest, ms) => rest - ms, suggestion.duration);
  return left < Math.min(SHORTEST_MANUAL_MS, suggestion.duration);
}

function findState(
  suggestion: SuggestedLog,
  allStates: readonly SuggestedLogState[],
): SuggestedLogState | undefined {
  const states = allStates.filter((state) => !isElsewhere(state, suggestion));
  const own = states.find(({ id }) => id === suggestion.id);
  if (own || states.length === 0) return own;
  const events = new Set(suggestion.rawEventIds);
  return (
    states.find((state) => sharesEvents(state, events)) ??
    states.find((state) => sharesTime(state, suggestion))
  );
}

/** A block that was cut where somebody set a time leaves its id and events to the part before that. */
function isElsewhere(state: SuggestedLogState, suggestion: TimeRange): boolean {
  const span = state.userEditedTime ? originalSpanOf(state) : null;
  return span !== null && overlapMs(span, suggestion) === 0;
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

export function withState(suggestion: SuggestedLog, state: SuggestedLogState): SuggestedLog {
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
    .filter(isOffered)
    .map((state) => ({ ...suggestionFrom(state, date), manualSuggestion: true }));

const isOffered = (state: SuggestedLogState): boolean =>
  isManual(state) && (Boolean(state.splitFromId) || durationOf(state) >= SHORTEST_MANUAL_MS);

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
    billable: state.billable ?? null,
    timeLogId: state.timeLogId ?? null,
    ...(state.loggedProject && { loggedProject: state.loggedProject }),
    originalStartTime: state.originalStartTime ?? startTime,
    originalEndTime: state.originalEndTime ?? endTime,
  };
}
