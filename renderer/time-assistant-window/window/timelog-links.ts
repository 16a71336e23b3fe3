import { isIdSet, isSameId } from '@common/service/ids';
import { durationsRoughlyMatch } from '@common/time-assistant/recorded-time';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { Timelog } from './records';

/** A log that somebody made elsewhere for a suggestion starts about when it does. */
const NEAR_MS = 300_000;

export interface TimelogLink {
  suggestion: SuggestedLog;
  timelog: Timelog;
}

/** Open suggestions whose time is on the service already, each with the log that holds it. */
export function findTimelogLinks(
  suggestions: readonly SuggestedLog[],
  timelogs: readonly Timelog[],
): TimelogLink[] {
  const taken = new Set(suggestions.map(({ timeLogId }) => String(timeLogId)));
  return suggestions.filter(isOpen).flatMap((suggestion) => {
    const timelog = timelogs.find((one) => !taken.has(String(one.id)) && isLogOf(suggestion, one));
    if (!timelog) return [];
    taken.add(String(timelog.id));
    return { suggestion, timelog };
  });
}

const isOpen = ({ timeLogId, surfacedOrphan, status, projectId, startTime }: SuggestedLog) =>
  !isIdSet(timeLogId) &&
  !surfacedOrphan &&
  status !== 'discarded' &&
  status !== 'logged' &&
  isIdSet(projectId) &&
  startTime > 0;

function isLogOf(suggestion: SuggestedLog, timelog: Timelog): boolean {
  const length = suggestion.editedDuration ?? suggestion.duration;
  return (
    isSameId(timelog.project?.id, suggestion.projectId) &&
    Math.abs(timelog.startTime - suggestion.startTime) <= NEAR_MS &&
    durationsRoughlyMatch(timelog.duration, length)
  );
}

/** Logged suggestions say what their time logs say: those may have been changed elsewhere. */
export function withTimelogValues(
  suggestions: readonly SuggestedLog[],
  timelogs: readonly Timelog[],
): SuggestedLog[] {
  const byId = new Map(timelogs.map((timelog) => [String(timelog.id), timelog]));
  return suggestions.map((suggestion) => {
    const timelog = isIdSet(suggestion.timeLogId) && byId.get(String(suggestion.timeLogId));
    if (!timelog) return suggestion;
    const { startTime, endTime, minutes, project, task, isBillable } = timelog;
    const company = project?.company?.name;
    return {
      ...suggestion,
      timelog: { startTime, endTime, minutes },
      // Without a task of its own, it is none of those that were chosen before.
      ...(project && {
        projectId: project.id,
        taskId: task?.id ?? null,
        taskName: task?.name ?? null,
      }),
      ...(project?.name && {
        projectName: company ? `${project.name} (${company})` : project.name,
      }),
      billable: isBillable,
    };
  });
}
