import { overlapMs } from '../recorded-time';
import type { TimeRange } from '../records/activity';
import type { ProjectGuess } from '../records/guesses';
import type { LogTarget } from '../records/suggestions';

/** A calendar entry with the edits that the person made to it. */
export interface GuessCalendarEntry extends TimeRange, Partial<LogTarget> {
  title?: string | null;
  /** All-day, or a day long and more. */
  inAllDayStrip?: boolean;
  status?: string | null;
  timeLogId?: unknown;
  timelog?: unknown;
}

const mayGuessFrom = (entry: GuessCalendarEntry): boolean =>
  Boolean(entry.projectId) &&
  !entry.inAllDayStrip &&
  entry.status !== 'discarded' &&
  entry.status !== 'logged' &&
  !entry.timeLogId &&
  !entry.timelog;

/** The project of the calendar entry that takes up at least half of the suggestion's time. */
export function guessFromCalendar({
  suggestion,
  calendarEvents,
}: {
  suggestion: TimeRange | null | undefined;
  calendarEvents: readonly GuessCalendarEntry[];
}): ProjectGuess | null {
  const length = suggestion ? suggestion.endTime - suggestion.startTime : 0;
  if (!suggestion || length <= 0) return null;
  let best: GuessCalendarEntry | null = null;
  let mostShared = 0;
  for (const entry of calendarEvents.filter(mayGuessFrom)) {
    const shared = overlapMs(suggestion, entry);
    if (shared <= mostShared) continue;
    mostShared = shared;
    best = entry;
  }
  if (!best || mostShared < length / 2) return null;
  const { title, projectId, projectName = null, taskId, taskName = null } = best;
  return {
    source: 'calendar',
    projectId: String(projectId),
    projectName,
    taskId: taskId ? String(taskId) : null,
    taskName,
    reason: title ? `during “${title}”` : 'during a calendar event',
  };
}
