import type { LoggedItem } from '../../window/records';
import type { LoggedSuggestion } from './records';

/** What the window notes of it. */
export function loggedItemOf(logged: LoggedSuggestion): LoggedItem {
  const { day, suggestionId, timeLogId, isCalendarEvent, isBillable, span } = logged;
  const { projectId, projectName, taskId, taskName } = logged;
  return {
    day,
    suggestionId,
    timeLogId,
    isCalendarEvent,
    isBillable,
    loggedTo: { projectId, projectName, taskId, taskName },
    ...(suggestionId && !isCalendarEvent && { loggedSpan: span }),
  };
}
