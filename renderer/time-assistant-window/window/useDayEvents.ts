import { messageOf } from '@common/errors/message-of';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { holdWindow } from '@shared/page/hold-window';
import { useLogger } from '@shared/page/useLogger';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import type { LoggedItem, TimelineEvents, TimelogUpdate } from './records';
import type { ShownDay } from './useShownDay';

/** What the window does when one of its views has done something. */
export function useDayEvents({
  calendar,
  applyTimelogUpdate,
  reloadService,
  refreshDay,
}: ShownDay) {
  const store = useTimeAssistantStore();
  const logger = useLogger();
  const toasts = useToasts();

  async function orTell(step: Promise<void>, logText: string, sentence: string): Promise<void> {
    try {
      await step;
    } catch (error) {
      void logger.error('TimeAssistant', logText, { error: messageOf(error) });
      toasts.error(sentence);
    }
  }

  /** The time is on the service. What is left is to note it here, or it would be offered again. */
  async function noteLogged(item: LoggedItem): Promise<void> {
    const { day, suggestionId, timeLogId, isCalendarEvent, loggedTo, loggedSpan } = item;
    if (!suggestionId) return;
    // Should the time log be deleted, the event is offered as it was logged.
    const changes = {
      ...loggedTo,
      billable: item.isBillable,
      timeLogId,
      status: 'logged',
    } as const;
    const noted = isCalendarEvent
      ? store.updateCalendarEvent(suggestionId, changes, day.accountUuid)
      : store.acceptSuggestion(suggestionId, { ...loggedTo, ...loggedSpan, timeLogId }, day);
    const letGo = holdWindow();
    await orTell(
      noted,
      'Failed to note a logged suggestion',
      "Your time is logged, but its suggestion couldn't be marked. Hide it, so that nobody logs it twice.",
    );
    letGo();
  }

  return {
    async onLogged(item: LoggedItem): Promise<void> {
      await noteLogged(item);
      reloadService();
    },

    onUpdateLog: ({ id, changes }: TimelineEvents['update-log'][0]): Promise<void> =>
      orTell(
        changes ? store.updateSuggestion(id, changes) : store.loadTimeline(),
        'Failed to update log',
        "Couldn't save your changes. Try again.",
      ),

    onTimelogUpdated(update: TimelogUpdate): void {
      applyTimelogUpdate(update);
      if (!update.deleted) calendar.updateLoggedTimelog(update.id, update.changes);
      else if (!update.uncertain) calendar.forgetLoggedTimelog(update.id);
      reloadService();
    },

    onEntryLogged({ eventId, timelog }: TimelineEvents['calendar-entry-logged'][0]): void {
      calendar.markCalendarEntryLogged(eventId, timelog);
      reloadService();
    },

    onBulkLogged: refreshDay,

    onDiscard: (id: string): Promise<void> =>
      orTell(
        store.discardSuggestion(id),
        'Failed to discard suggestion',
        "Couldn't hide this suggestion.",
      ),

    onRestore: (id: string): Promise<void> =>
      orTell(
        store.restoreSuggestion(id),
        'Failed to restore suggestion',
        "Couldn't restore this suggestion.",
      ),
  };
}
