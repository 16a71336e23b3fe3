import { isLogged } from '@common/time-assistant/logged';
import type {
  LoggedDetails,
  SuggestedLogState,
  SuggestionChanges,
} from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { isIdSet } from '@common/service/ids';

import { findOn, findSuggestion, hasSetTime, type Days, type FoundSuggestion } from '../days';
import type { PipelineData, Place } from '../pipeline-data';
import { spanOf } from '../spans';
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
  { date: day, seen }: Pick<FoundSuggestion, 'date' | 'seen'>,
  changes: Changes,
): Promise<SuggestedLogState> {
  if (seen) await takeOverState(data, seen, accountUuid);
  const state = { id, date: day, accountUuid, ...changes, ...(seen && timesOf(seen)) };
  await data.upsertSuggestedLogState(state);
  days.invalidate(day, date);
  return state;
}

const timesOf = (seen: SuggestedLog) => ({
  startTime: seen.startTime,
  endTime: seen.endTime,
  ...originOf(seen),
});

/** What finds the suggestion again after its day was made anew. */
const originOf = (seen: SuggestedLog) => ({
  originalStartTime: seen.originalStartTime ?? seen.startTime,
  originalEndTime: seen.originalEndTime ?? seen.endTime,
  rawEventIds: seen.rawEventIds,
});

export async function acceptSuggestion(
  parts: EditParts,
  id: string,
  place: Place,
  { duration, timeLogId, projectId, projectName, taskId, taskName, ...span }: LoggedDetails,
): Promise<SuggestedLogState> {
  const found = await findSuggestion(parts, id, place);
  const asLogged = { ...found, seen: withLoggedSpan(found.seen, span) };
  return store(parts, id, place, asLogged, {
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

/** What was recorded since the person began to write the log isn't in it. */
function withLoggedSpan(
  seen: SuggestedLog | null,
  { startTime, endTime }: Pick<LoggedDetails, 'startTime' | 'endTime'>,
): SuggestedLog | null {
  const span = spanOf(startTime, endTime);
  return seen && span && !hasSetTime(seen) ? { ...seen, ...span } : seen;
}

/** The time log is gone from the service. With a project, the suggestion is ready to log again. */
export async function revertLoggedSuggestion(
  parts: EditParts,
  id: string,
  place: Place,
): Promise<SuggestedLogState | null> {
  const found = await findSuggestion(parts, id, place);
  if (!found.seen) return null;
  const { projectId, loggedProject } = found.seen;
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
  const { date: day, seen } = await findSuggestion({ data, days }, id, place);
  if (seen) await takeOverState(data, seen, accountUuid);
  const movesTime = [updates.startTime, updates.endTime, updates.duration].some(
    (time) => time != null,
  );
  const state: SuggestedLogState = {
    id,
    date: day,
    accountUuid,
    status: statusAfter(updates, seen),
    ...updates,
    // A merged suggestion follows the time of its block until it gets its own.
    ...(movesTime && { userEditedTime: true, mergedFromIds: [] }),
    editedAt: Date.now(),
    ...(seen && originOf(seen)),
  };
  await data.upsertSuggestedLogState(state);
  days.invalidate(day, date);
  return state;
}

/** A suggestion with a project is ready to log, and one that loses its project isn't any more. */
function statusAfter(
  { projectId }: SuggestionChanges,
  seen: SuggestedLog | null,
): SuggestedLog['status'] {
  if (isIdSet(projectId)) return 'accepted';
  const losesProject = projectId !== undefined && seen?.status === 'accepted';
  return losesProject ? 'pending' : (seen?.status ?? 'pending');
}

/** Hides or shows several at once and answers those that changed. */
export async function setSuggestionsHidden(
  parts: EditParts,
  ids: readonly string[] | null | undefined,
  hidden: boolean,
  { date, accountUuid }: Place,
): Promise<string[]> {
  if (!ids?.length) return [];
  const { days } = parts;
  const place = { date, accountUuid };
  const timeline = await days.getDayTimeline(date, accountUuid);
  const changing = [...new Set(ids)].flatMap((id) => {
    const { seen, current } = findOn(timeline, id, days.shown.suggestion(id, place));
    if (!seen || !current || isLogged(current)) return [];
    const isHidden = current.status === 'discarded';
    const changes = hidden ? !isHidden && !isIdSet(current.projectId) : isHidden;
    return changes ? [{ ...seen, id }] : [];
  });
  const now = Date.now();
  const changes: Changes = hidden
    ? { status: 'discarded', discardedAt: now }
    : { status: 'pending', restoredAt: now };
  for (const seen of changing) await store(parts, seen.id, place, { date, seen }, changes);
  return changing.map(({ id }) => id);
}
