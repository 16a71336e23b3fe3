import { isLogged } from '@common/time-assistant/logged';
import type {
  LoggedDetails,
  SuggestedLog,
  SuggestedLogState,
  SuggestionChanges,
} from '@common/time-assistant/records';
import { tsToLocalDateStr } from '@common/time/local-day';
import { isIdSet } from '@common/service/ids';

import { findSuggestion, type Days, type FoundSuggestion, type Place } from '../days';
import type { PipelineData } from '../pipeline-data';
import { takeOverState } from './take-over-state';

export interface EditParts {
  data: PipelineData;
  days: Days;
}

type Changes = Omit<SuggestedLogState, 'id' | 'accountUuid' | 'date'>;

/** Stores what somebody decided about one suggestion, with the time it was about. */
async function store(
  { data, days }: EditParts,
  id: string,
  { date, accountUuid }: Place,
  { canonicalDate, current }: FoundSuggestion,
  changes: Changes,
): Promise<SuggestedLogState> {
  if (current) await takeOverState(data, current, accountUuid);
  const times = current && timesOf(current);
  const state = { id, date: canonicalDate, accountUuid, ...changes, ...times };
  await data.upsertSuggestedLogState(state);
  days.invalidate(canonicalDate, date);
  return state;
}

const timesOf = (current: SuggestedLog) => ({
  startTime: current.startTime,
  endTime: current.endTime,
  ...originOf(current),
});

/** What finds the suggestion again after its day was made anew. */
const originOf = (current: SuggestedLog) => ({
  originalStartTime: current.originalStartTime ?? current.startTime,
  originalEndTime: current.originalEndTime ?? current.endTime,
  rawEventIds: current.rawEventIds,
});

export async function acceptSuggestion(
  parts: EditParts,
  id: string,
  place: Place,
  { duration, timeLogId, projectId, projectName, taskId, taskName }: LoggedDetails,
): Promise<SuggestedLogState> {
  const found = await findSuggestion(parts, id, place);
  return store(parts, id, place, found, {
    status: 'logged',
    editedDuration: duration ?? null,
    timeLogId: timeLogId ?? null,
    loggedAt: Date.now(),
    ...(isIdSet(projectId) && {
      loggedProject: {
        projectId: String(projectId),
        projectName: projectName ?? null,
        taskId: isIdSet(taskId) ? String(taskId) : null,
        taskName: taskName ?? null,
      },
    }),
  });
}

/** The time log is gone from the service. With a project, the suggestion is ready to log again. */
export async function revertLoggedSuggestion(
  parts: EditParts,
  id: string,
  place: Place,
): Promise<SuggestedLogState | null> {
  const found = await findSuggestion(parts, id, place);
  if (!found.current) return null;
  const { projectId, loggedProject } = found.current;
  const target = isIdSet(projectId) ? {} : loggedProject;
  return store(parts, id, place, found, {
    ...target,
    status: target ? 'accepted' : 'pending',
    timeLogId: null,
    loggedAt: null,
    revertedAt: Date.now(),
  });
}

export async function discardSuggestion(parts: EditParts, id: string, place: Place): Promise<void> {
  const found = await findSuggestion(parts, id, place);
  await store(parts, id, place, found, { status: 'discarded', discardedAt: Date.now() });
}

export async function restoreSuggestion(parts: EditParts, id: string, place: Place): Promise<void> {
  const found = await findSuggestion(parts, id, place);
  await store(parts, id, place, found, { status: 'pending', restoredAt: Date.now() });
}

export async function updateSuggestion(
  { data, days }: EditParts,
  id: string,
  { date, accountUuid }: Place,
  updates: SuggestionChanges,
): Promise<SuggestedLogState> {
  const place = { date, accountUuid };
  const { canonicalDate, current } = await findSuggestion({ data, days }, id, place);
  if (current) await takeOverState(data, current, accountUuid);
  const movesTime = [updates.startTime, updates.endTime, updates.duration].some(
    (time) => time != null,
  );
  const state: SuggestedLogState = {
    id,
    date: canonicalDate,
    accountUuid,
    status: statusAfter(updates, current),
    ...updates,
    ...(movesTime && { userEditedTime: true }),
    editedAt: Date.now(),
    ...(current && originOf(current)),
  };
  await data.upsertSuggestedLogState(state);
  days.invalidate(canonicalDate, date);
  return state;
}

/** A suggestion with a project is ready to log, and one that loses its project isn't any more. */
function statusAfter(
  { projectId }: SuggestionChanges,
  current: SuggestedLog | null,
): SuggestedLog['status'] {
  if (isIdSet(projectId)) return 'accepted';
  const losesProject = projectId !== undefined && current?.status === 'accepted';
  return losesProject ? 'pending' : (current?.status ?? 'pending');
}

/** Hides or shows several at once and answers those that changed. */
export async function setSuggestionsHidden(
  { data, days }: EditParts,
  ids: readonly string[] | null | undefined,
  hidden: boolean,
  { date, accountUuid }: Place,
): Promise<string[]> {
  if (!ids?.length) return [];
  const { suggestedLogs } = await days.getDayTimeline(date, accountUuid);
  const wanted = new Set(ids);
  const changing = suggestedLogs.filter((suggestion) => {
    if (!wanted.has(suggestion.id) || isLogged(suggestion)) return false;
    const isHidden = suggestion.status === 'discarded';
    return hidden ? !isHidden && !isIdSet(suggestion.projectId) : isHidden;
  });
  const now = Date.now();
  for (const suggestion of changing) {
    await takeOverState(data, suggestion, accountUuid);
    await data.upsertSuggestedLogState({
      id: suggestion.id,
      accountUuid,
      date: tsToLocalDateStr(suggestion.startTime),
      ...(hidden
        ? { status: 'discarded', discardedAt: now }
        : { status: 'pending', restoredAt: now }),
      ...timesOf(suggestion),
    });
  }
  if (changing.length > 0) days.invalidate(date);
  return changing.map(({ id }) => id);
}
