import { calendarEntryTiming } from '../../calendar/entry-timing';
import type { ListedCalendarEntry } from '../../calendar/records';
import type { SuggestedLogItem } from '../../shared/records';
import { plainText } from '../../shared/texts';

/** A calendar event among suggestions as the log dialog takes it. */
export function calendarSuggestionItem(event: ListedCalendarEntry): SuggestedLogItem {
  const { id, title, duration } = event;
  const workingDay = event.inAllDayStrip ? calendarEntryTiming(event) : null;
  const startTime = workingDay?.startTs ?? event.startTime;
  return {
    type: 'suggested-log',
    id,
    title,
    description: plainText(event.description ?? '') || title,
    startTime,
    endTime: workingDay ? startTime + duration : event.endTime,
    duration,
    editedDuration: event.editedDuration ?? null,
    projectId: event.projectId ?? null,
    projectName: event.projectName ?? null,
    taskId: event.taskId ?? null,
    taskName: event.taskName ?? null,
    billable: event.billable ?? null,
    _isCalendarEvent: true,
  };
}
