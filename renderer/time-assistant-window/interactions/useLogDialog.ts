import { isIdSet } from '@common/service/ids';
import { useAccountStore } from '@shared/accounts/account-store';
import { shallowRef, watch } from 'vue';
import { loggedTo } from '../calendar/recent-logs';
import { loggedItemOf } from '../dialogs/log/logged-item';
import type { LoggedSuggestion } from '../dialogs/log/records';
import type { LoggableItem } from '../shared/records';
import type { Timeline } from '../timeline/useTimeline';
import type { TimelineInputs } from '../window/records';
import { useSuggestionPrompt } from './useSuggestionPrompt';

/** What the log dialog begins with, and what becomes of what it has logged. */
export function useLogDialog(
  { dialogs, edits, tell }: Pick<Timeline, 'dialogs' | 'edits' | 'tell'>,
  day: Readonly<TimelineInputs>,
) {
  const accounts = useAccountStore();
  const promptFor = useSuggestionPrompt(day);
  // As they stood when it opened, which may be before its code is there: a reload changes nothing under the
  // person's hands.
  const item = shallowRef<LoggableItem | null>(null);
  const aiPrompt = shallowRef<string | null>(null);

  /** Without its calendar, a meeting from the Suggestions panel would be logged beside the event. */
  function withCalendar(opened: LoggableItem): LoggableItem {
    if (opened.id === null || !opened._isCalendarEvent || isIdSet(opened.calendarId)) return opened;
    const event = day.calendarEvents.find(({ id }) => id === opened.id);
    return event ? { ...opened, calendarId: event.calendarId } : opened;
  }

  watch(
    () => dialogs.subjects.logTime,
    (opened) => {
      item.value = opened ? withCalendar(opened) : null;
      aiPrompt.value = promptFor(opened?.id ?? null);
    },
    { flush: 'sync', immediate: true },
  );

  function onLogged(logged: LoggedSuggestion): void {
    const { suggestionId, timeLogId, isCalendarEvent, linkedToEvent, minutes, isBillable } = logged;
    if (suggestionId || timeLogId) tell('logged', loggedItemOf(logged));
    const isElsewhere = logged.day.accountUuid !== accounts.currentAccount?.uuid;
    if (!isCalendarEvent || !suggestionId || isElsewhere) return;
    const { projectId, projectName, taskId, taskName } = logged;
    const target = { projectId, projectName, taskId, taskName };
    edits.markCalendarEventLogged(suggestionId, { timeLogId, ...target });
    if (linkedToEvent) {
      const timelog = { id: timeLogId, minutes, isBillable, ...loggedTo(target) };
      tell('calendar-entry-logged', { eventId: suggestionId, timelog });
    }
  }

  return { item, aiPrompt, promptFor, onLogged };
}
