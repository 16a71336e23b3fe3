import { isIdSet } from '@common/service/ids';
import { chooseGuess } from '@common/time-assistant/guesses/choose-guess';
import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLogItem } from '../shared/records';
import { editedTiming } from './entry-timing';
import { calendarEntryDescription } from './log-action';
import type { CalendarEdits, CalendarEntry } from './records';

/** The entry as the log dialog takes it; a whole day as a working day. */
export function calendarEntryAsSuggestion(
  entry: CalendarEntry,
  edits: CalendarEdits | null,
  ruleGuess: ProjectGuess | null,
): SuggestedLogItem {
  const { id, title, calendarId } = entry;
  const timing = editedTiming(entry, edits);
  const hasOwnTarget = isIdSet(edits?.projectId) || isIdSet(edits?.taskId);
  const guess = hasOwnTarget || !ruleGuess ? null : chooseGuess([ruleGuess]);
  const { projectId, projectName, taskId, taskName } = guess ?? edits ?? {};
  return {
    type: 'suggested-log',
    id,
    title,
    description: calendarEntryDescription(entry, edits),
    startTime: timing?.startTs ?? entry.startTime,
    endTime: timing ? timing.startTs + timing.durationMs : entry.endTime,
    duration: timing?.durationMs ?? entry.duration,
    editedDuration: null,
    projectId: projectId ?? null,
    projectName: projectName ?? null,
    taskId: taskId ?? null,
    taskName: (isIdSet(taskId) && taskName) || null,
    billable: edits?.billable ?? null,
    calendarId,
    _isCalendarEvent: true,
    ...(guess && {
      guessInfo: {
        confidenceLabel: guess.confidenceLabel,
        reason: guess.reason || `during “${title}”`,
        sources: null,
      },
    }),
  };
}
