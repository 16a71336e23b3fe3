import { isIdSet } from '@common/service/ids';
import { timestampToMinuteOfDay } from '@common/time-assistant/recorded-time';
import type { LoggedTime, LogPayload } from '@common/time-logging/records';
import { formatClockText, formatServiceClock, parseClockText } from '@common/time/clock-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { maybeSavedMessage } from '@shared/api/api-error';
import { withAdvice } from '@shared/api/refusal-text';
import { useLogSubmit, type LogFailure } from '@shared/log-form/useLogSubmit';
import { useTimeLogging, type TimeLoggingOptions } from '@shared/time-logging/useTimeLogging';
import { computed, reactive, watch } from 'vue';
import { readBillableDefault } from '../../shared/logging-defaults';
import type { LoggableItem } from '../../shared/records';
import { isConfirmed, spanOfLog, type SentLog } from '../../shared/sent-log';
import { useDialogError } from '../../shared/useDialogError';
import { useOpenedOn } from '../../shared/useOpenedOn';
import { useSentLogs } from '../../shared/useSentLogs';
import { useSuggestionMinutes } from '../../shared/useSuggestionMinutes';
import { useTargetChoice } from '../../shared/useTargetChoice';
import type { LoggedSuggestion } from './records';

interface LogTimeFormOptions {
  item: LoggableItem;
  /** Also heard when the dialog was closed while the time was on its way. */
  onLogged: (logged: LoggedSuggestion) => void;
  close: () => void;
}

/** One item while somebody logs it. */
export function useLogTimeForm({ item, onLogged, close }: LogTimeFormOptions) {
  const openedOn = useOpenedOn();
  const { day, account } = openedOn;
  const { logTime, logTimeForCalendarEvent } = useTimeLogging();
  const { suggestionMinutes } = useSuggestionMinutes();
  const sentLogs = useSentLogs();

  const start = new Date(item.startTime);
  const suggested = item.id === null ? null : item;
  const span = {
    startTime: start.getTime(),
    endTime: suggested?.endTime ?? start.getTime() + item.duration,
  };
  const fields = reactive({
    description: item.description,
    date: start as Date | null,
    startTime: formatClockText(timestampToMinuteOfDay(start.getTime())),
    minutes: suggestionMinutes(item),
    isBillable: suggested?.billable ?? readBillableDefault(),
  });

  const choice = useTargetChoice({ account: () => account, remembersPick: true });
  if (suggested && isIdSet(suggested.projectId)) choice.start(suggested);
  else choice.startFromMemory();

  const isNameComing = (): boolean => choice.isUnnamed.value && choice.isLoading.value;

  const payload = computed<LogPayload | null>(() => {
    const { description, date, minutes, isBillable } = fields;
    const projectId = Number.parseInt(choice.projectId.value, 10);
    if (!projectId || minutes <= 0 || !date) return null;
    if (choice.isUnnamed.value && !isNameComing()) return null;
    const taskId = choice.task.value?.id ?? null;
    const startTime = parseClockText(fields.startTime);
    return {
      taskId,
      projectId: isIdSet(taskId) ? null : projectId,
      description,
      minutes,
      date: tsToLocalDateStr(date.getTime()),
      isBillable,
      startTime: startTime === null ? '' : formatServiceClock(startTime),
    };
  });

  const aboutItem = { day, itemId: item.id, span };
  const aboutLog = (log: LogPayload) => ({ ...aboutItem, span: spanOfLog(log) });
  const earlierLog = (): SentLog | null =>
    sentLogs.earlierLogOf(aboutItem) ??
    (payload.value && sentLogs.earlierLogOf(aboutLog(payload.value)));

  const calendarId = suggested?._isCalendarEvent ? suggested.calendarId : null;
  const isEventsOwn = isIdSet(calendarId);
  let logged: LoggedTime | null = null;

  function post(log: LogPayload, options: TimeLoggingOptions): Promise<LoggedTime> {
    const isSuggestion = suggested !== null && !suggested._isCalendarEvent;
    return sentLogs.track({ ...aboutItem, isSuggestion, payload: log }, async () => {
      logged =
        suggested && isEventsOwn
          ? await logTimeForCalendarEvent({ ...log, calendarId, eventId: suggested.id }, options)
          : await logTime(log, options);
      return logged;
    });
  }

  async function report({ minutes, isBillable }: LogPayload): Promise<string> {
    const { projectId, projectName, task } = choice;
    onLogged({
      day,
      suggestionId: item.id,
      timeLogId: logged?.timeLogId ?? null,
      minutes,
      isBillable,
      isCalendarEvent: suggested?._isCalendarEvent === true,
      linkedToEvent: isEventsOwn,
      span,
      projectId: task.value?.projectId ?? (projectId.value || null),
      projectName: projectName.value || null,
      taskId: task.value?.id ?? null,
      taskName: task.value?.name ?? null,
    });
    return '';
  }

  const { errorText, isOpen, tell } = useDialogError();
  function tellFailure({ error, mayBeSaved }: LogFailure): void {
    console.error('[LogSuggestionModal] log failed', error);
    tell(
      mayBeSaved ? maybeSavedMessage('This time') : withAdvice("Couldn't log this time.", error),
    );
  }

  watch(
    () => [
      choice.projectId.value,
      choice.task.value,
      fields.date,
      fields.startTime,
      fields.minutes,
    ],
    () => {
      errorText.value = '';
    },
  );

  const earlier = earlierLog();
  const isReading = (): boolean =>
    isNameComing() || (earlier !== null && sentLogs.isUnderWay(earlier));

  const log = useLogSubmit({
    component: 'LogSuggestionModal',
    account,
    target: () => choice.target.value,
    payload: () => payload.value,
    isReading,
    post,
    earlierLog() {
      const sent = earlierLog();
      // Once the day shows it, the one from before is no longer among those that were sent.
      return [earlier, sent].some((log) => log && isConfirmed(log)) ? 'logged' : sent;
    },
    afterLog: report,
    tellFailure,
    closeWindow: () => isOpen() && close(),
  });

  watch(log.isSubmitting, (isSubmitting) => {
    if (isSubmitting) errorText.value = '';
  });
  // Somebody has logged it elsewhere, which the day may not know.
  watch(log.existing, (found) => found && sentLogs.noteSurprise());

  return {
    ...openedOn,
    fields,
    choice,
    errorText,
    /** What nobody knows yet of an earlier log of this time. */
    earlierText: computed(() => sentLogs.textOf(earlier)),
    isComplete: computed(() => payload.value !== null),
    log,
  };
}
