import { formatMinutesDuration } from '@common/time/minutes-text';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { computed } from 'vue';
import { calendarEntryAsSuggestion } from '../calendar/entry-as-suggestion';
import { withEditedStart } from '../calendar/entry-timing';
import { calendarLogAction, logTargetLabel } from '../calendar/log-action';
import type {
  CalendarEdits,
  CalendarEntry,
  CalendarLogAction,
  CalendarLogResult,
  CalendarLogTarget,
  JustLogged,
} from '../calendar/records';
import { useCalendarLogging } from '../calendar/useCalendarLogging';
import { openOnceFree } from '../shared/late-dialogs';
import type { SuggestedLogItem } from '../shared/records';
import { useSuggestionMinutes } from '../shared/useSuggestionMinutes';
import { keepEqual } from '../store/keep-equal';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import type { TimelineEvents } from '../window/records';
import type { CalendarRuleGuesses } from './useCalendarRuleGuesses';
import type { TimeBlocks } from './useTimeBlocks';

interface EntryLoggingInputs extends CalendarRuleGuesses {
  /** Everything that the Calendar column shows. */
  entries: () => readonly CalendarEntry[];
  edits: CalendarEventEdits;
  timeBlocks: TimeBlocks;
  openLogDialog: (item: SuggestedLogItem) => void;
  onLogged: (...entry: TimelineEvents['calendar-entry-logged']) => void;
  onUncertain: (...update: TimelineEvents['time-block-changed']) => void;
}

export interface EntryLogging {
  logActionFor(entry: CalendarEntry): CalendarLogAction | null;
  loggingIds: ReadonlySet<string>;
  /** What the log control of the entry's card does. */
  logEntry(id: string): Promise<void>;
}

type DirectAction = Extract<CalendarLogAction, { kind: 'direct' }>;

/** Logging calendar events and time blocks from their cards, without a dialog where all is known. */
export function useEntryLogging(inputs: EntryLoggingInputs): EntryLogging {
  const { entries, edits, timeBlocks, ruleGuessFor, openLogDialog, onLogged, onUncertain } = inputs;
  const accounts = useAccountStore();
  const store = useTimeAssistantStore();
  const toasts = useToasts();
  const { loggingIds, logCalendarEntry } = useCalendarLogging();
  const { suggestionMinutes } = useSuggestionMinutes();

  const editsOf = ({ id, isTimeBlock }: CalendarEntry): CalendarEdits | null =>
    isTimeBlock ? null : (edits.calendarEventEdits.value.get(id) ?? null);

  /** Its task would be written over what is being done to it. */
  const isChanging = (id: string): boolean =>
    timeBlocks.drag.value?.id === id ||
    [timeBlocks.busyIds, timeBlocks.removedIds, timeBlocks.overrides].some((ids) => ids.has(id));

  function actionOf(entry: CalendarEntry): CalendarLogAction {
    const action = calendarLogAction(entry, editsOf(entry), {
      roundMinutes: suggestionMinutes,
      ruleGuess: ruleGuessFor(entry),
    });
    const writesTask = action.kind === 'direct' && action.fillTask !== undefined;
    return writesTask && isChanging(entry.id) ? { kind: 'unavailable', reason: '' } : action;
  }

  // Where an action says what it said before, its card isn't drawn again: a drag changes one of them.
  const actions = computed<ReadonlyMap<string, CalendarLogAction>>(
    (before) =>
      new Map(
        entries().map((entry) => {
          const action = actionOf(entry);
          return [entry.id, keepEqual(before?.get(entry.id) ?? action, action)];
        }),
      ),
  );

  function openDialog(entry: CalendarEntry, target: CalendarLogTarget | null = null): void {
    // What a rule proposed is offered as its guess, not as the person's choice.
    const chosen = target && !target.ruleName ? target : null;
    const ruleGuess = entry.isTimeBlock ? null : ruleGuessFor(entry);
    openLogDialog(calendarEntryAsSuggestion(entry, { ...editsOf(entry), ...chosen }, ruleGuess));
  }

  /** What speaks against a direct log was found late: the person may be at something else by now. */
  function askLater(asked: CalendarEntry, accountUuid: string | undefined): Promise<void> {
    return openOnceFree(() => {
      if (accounts.currentAccount?.uuid !== accountUuid) return;
      const entry = entries().find(({ id }) => id === asked.id) ?? asked;
      const action = actionOf(entry);
      if (action.kind === 'direct') openDialog(entry, action.target);
      if (action.kind === 'dialog') openDialog(entry);
    });
  }

  async function logEntry(id: string): Promise<void> {
    const accountUuid = accounts.currentAccount?.uuid;
    if (timeBlocks.busyIds.has(id) && !(await timeBlocks.whenSaved(id))) return;
    // Another account can have another entry of that id.
    if (accounts.currentAccount?.uuid !== accountUuid) return;
    const entry = entries().find((one) => one.id === id);
    if (!entry || loggingIds.has(id)) return;
    const action = actionOf(entry);
    if (action.kind === 'dialog') openDialog(entry);
    if (action.kind !== 'direct') return;
    const edited = editsOf(entry);
    const result = await logCalendarEntry(
      {
        ...withEditedStart(entry, edited),
        ...(edited?.editedDuration && { duration: edited.editedDuration }),
      },
      action,
      entry.isTimeBlock ? { onWriteSent: () => timeBlocks.invalidateUndo(id) } : {},
    );
    await settle(entry, action, result, accountUuid);
  }

  async function settle(
    entry: CalendarEntry,
    action: DirectAction,
    { logged, timelog, openDialog: isAsked, reload, filledTask }: CalendarLogResult,
    accountUuid: string | undefined,
  ): Promise<void> {
    const { id } = entry;
    const isOwn = !filledTask || filledTask.accountUuid === accounts.currentAccount?.uuid;
    if (filledTask && isOwn) timeBlocks.fillTask(id, filledTask);
    if (isAsked) return askLater(entry, accountUuid);
    if (reload && isOwn) onUncertain({ eventId: id, logged: false, uncertain: true });
    if (!logged) return;
    toasts.success(loggedText(action, timelog));
    if (!timelog || !isOwn) return;
    if (!entry.isTimeBlock) await noteLogged(id, action.target, timelog);
    onLogged({ eventId: id, timelog });
  }

  async function noteLogged(
    id: string,
    target: CalendarLogTarget,
    { id: timeLogId, isBillable }: JustLogged,
  ): Promise<void> {
    const loggedTo = {
      projectId: target.projectId ?? null,
      projectName: target.projectName || null,
      taskId: target.taskId ?? null,
      taskName: target.taskName || null,
    };
    edits.markCalendarEventLogged(id, { timeLogId, ...loggedTo });
    try {
      const changes = { ...loggedTo, billable: isBillable, timeLogId, status: 'logged' } as const;
      await store.updateCalendarEvent(id, changes);
    } catch (error) {
      const message = '[TimelineView] logged a calendar event but could not mark it logged';
      console.error(message, error);
    }
  }

  return {
    logActionFor: ({ id }) => actions.value.get(id) ?? null,
    loggingIds,
    logEntry,
  };
}

/** "Logged 45m to Website › Design". */
function loggedText(
  { label, target, fillTask }: DirectAction,
  timelog: JustLogged | null | undefined,
): string {
  return fillTask && timelog
    ? `Logged ${formatMinutesDuration(timelog.minutes)} to ${logTargetLabel(target)}`
    : label.replace(/^Log /, 'Logged ');
}
