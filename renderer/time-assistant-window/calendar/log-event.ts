import { isIdSet } from '@common/service/ids';
import { useLogger } from '@shared/page/useLogger';
import { useAlreadyLoggedCheck } from '@shared/time-logging/useAlreadyLoggedCheck';
import { useTargetChecks } from '@shared/time-logging/useTargetChecks';
import { useTimeLogging, type CalendarEventLog } from '@shared/time-logging/useTimeLogging';
import { readBillableDefault } from '../shared/logging-defaults';
import { useSentLogs } from '../shared/useSentLogs';
import { useSuggestionMinutes } from '../shared/useSuggestionMinutes';
import { calendarEntryTiming } from './entry-timing';
import { calendarEntryDescription } from './log-action';
import { NOT_LOGGED, type LogRun } from './log-run';
import { loggedTo } from './recent-logs';
import type { CalendarLogResult } from './records';

/** For what a person has to look at first. */
const ASK: CalendarLogResult = { logged: false, openDialog: true };

/** Logs a meeting on what it was for, after the checks that every log form makes. */
export async function logEvent(run: LogRun): Promise<CalendarLogResult> {
  const { entry, action, account, isCurrent } = run;
  const { checkTargets, isBlocking } = useTargetChecks();
  const { findExistingFor } = useAlreadyLoggedCheck();
  const { logTimeForCalendarEvent } = useTimeLogging();
  const sentLogs = useSentLogs();
  const payload = payloadOf(run);
  if (!payload) return NOT_LOGGED;
  const { date, minutes, isBillable } = payload;
  const about = {
    day: { date, accountUuid: account.uuid },
    itemId: entry.id,
    span: { startTime: entry.startTime, endTime: entry.endTime },
  };
  if (sentLogs.earlierLogOf(about)) return ASK;

  const { problems } = await checkTargets([payload], { account });
  if (!isCurrent()) return dropped(run);
  if (isBlocking(problems[0])) return ASK;
  const existing = await findExistingFor(payload, { account });
  if (!isCurrent()) return dropped(run);
  if (existing) return ASK;

  const { timeLogId } = await sentLogs.track({ ...about, payload }, () =>
    logTimeForCalendarEvent(payload, { account }),
  );
  return {
    logged: true,
    timelog: { id: timeLogId, minutes, isBillable, ...loggedTo(action.target) },
  };
}

function dropped({ entry }: LogRun): CalendarLogResult {
  const message = "The account changed while an event's log was being checked; nothing logged";
  void useLogger().info('TimeAssistant', message, { eventId: entry.id });
  return NOT_LOGGED;
}

function payloadOf({ entry, action }: LogRun): CalendarEventLog | null {
  const timing = calendarEntryTiming(entry);
  if (!timing) return null;
  const { target, minutes, description } = action;
  const { suggestionMinutes } = useSuggestionMinutes();
  return {
    ...(isIdSet(entry.calendarId) && { calendarId: entry.calendarId }),
    eventId: entry.id,
    taskId: target.taskId,
    projectId: target.taskId ? null : target.projectId,
    description: description ?? calendarEntryDescription(entry, null),
    minutes: minutes ?? suggestionMinutes({ duration: timing.durationMs }),
    date: timing.date,
    startTime: timing.startTime,
    isBillable: target.billable ?? readBillableDefault(),
  };
}
