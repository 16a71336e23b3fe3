import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { isIdSet, pathSegment, type ServiceId } from '@common/service/ids';
import type { LoggedTime, LoggedTimeFields, LogPayload } from '@common/time-logging/records';
import {
  calendarTimelogBody,
  timeEntryPayload,
  type TimeEntryPayload,
} from '@common/time-logging/time-entry';
import { timelogPatchBody, type TimelogChanges } from '@common/time-logging/timelog-edits';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { ApiError } from '@shared/api/api-error';
import { holdWindow } from '@shared/page/hold-window';
import { pageBridge } from '@shared/page/page-bridge';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { recorded } from './recorded';

export interface TimeLoggingOptions {
  /** The account to send for; the page's current one when absent. */
  account?: AccountRecord | null;
}

export interface CalendarEventLog extends LogPayload {
  /** The person's own calendar when absent. */
  calendarId?: ServiceId;
  eventId: ServiceId;
}

interface TimeEntryAnswer extends LoggedTime {
  STATUS: 'OK';
}

/** The last one of each time log, by account and path. */
const changesUnderWay = new Map<string, Promise<void>>();

/**
 * The calls through which every window logs time. They ask nobody and never try again: a failure
 * says by its marks whether the time may have been saved (`isMaybeSaved`), surely wasn't sent
 * (`notSent`) or was refused (`status`).
 */
export function useTimeLogging() {
  const accounts = useAccountStore();

  /** A client that stays with the account, whichever the page shows when the answer comes. */
  function clientFor({ account }: TimeLoggingOptions) {
    const target = account ?? accounts.currentAccount;
    if (!target) throw notSent('No account selected');
    return { target, client: unsent(() => apiClient.forAccount(target)) };
  }

  async function createTimeEntry(
    on: 'task' | 'project',
    id: ServiceId,
    entry: LoggedTimeFields,
    options: TimeLoggingOptions,
  ): Promise<TimeEntryAnswer> {
    const { target, client } = clientFor(options);
    const path = unsent(() => `${on}s/${pathSegment(id)}/time_entries.json`);
    const body = timeEntryPayload(entry, target.account.user.id);
    const subject = on === 'task' ? { taskId: id } : { projectId: id };
    const { minutes, date } = entry;
    return recorded(
      {
        before: [`Logging time to ${on}`, { ...subject, minutes, date }],
        after: ({ timeLogId }) => [`Time logged successfully to ${on}`, { ...subject, timeLogId }],
        failure: [`Error logging time to ${on}`, subject],
      },
      async () => {
        const { response } = await client.post<Partial<TimeEntryAnswer>>(path, body);
        if (!isCreated(response)) throw new Error('Failed to log time - unexpected response');
        return response;
      },
    );
  }

  const logTimeToTask = (
    taskId: ServiceId,
    entry: LoggedTimeFields,
    options: TimeLoggingOptions = {},
  ) => createTimeEntry('task', taskId, entry, options);

  const logTimeToProject = (
    projectId: ServiceId,
    entry: LoggedTimeFields,
    options: TimeLoggingOptions = {},
  ) => createTimeEntry('project', projectId, entry, options);

  /** Logs to the task when there is one, else to the project, and tells every window. */
  async function logTime(
    { taskId, projectId, ...entry }: LogPayload,
    options: TimeLoggingOptions = {},
  ): Promise<TimeEntryAnswer> {
    const log = () => {
      if (isIdSet(taskId)) return logTimeToTask(taskId, entry, options);
      if (isIdSet(projectId)) return logTimeToProject(projectId, entry, options);
      throw notSent('Either taskId or projectId must be provided');
    };
    const answer = await log();
    tellWindows();
    return answer;
  }

  async function logTimeForCalendarEvent(
    { calendarId = 'primary', eventId, ...payload }: CalendarEventLog,
    options: TimeLoggingOptions = {},
  ): Promise<LoggedTime> {
    if (!isIdSet(eventId)) throw new Error('logTimeForCalendarEvent: eventId is required');
    const { client } = clientFor(options);
    const path = unsent(
      () =>
        `projects/api/v3/calendars/${pathSegment(calendarId)}/events/${pathSegment(eventId)}/time.json`,
    );
    const { minutes, date } = payload;
    const logged = await recorded(
      {
        before: ['Logging time to calendar event', { calendarId, eventId, minutes, date }],
        after: ({ timeLogId }) => [
          'Time logged successfully to calendar event',
          { eventId, timeLogId },
        ],
        failure: ['Error logging time to calendar event', { calendarId, eventId }],
      },
      async () => {
        const { response, id } = await client.post<{ timelog?: { id?: ServiceId } }>(
          path,
          calendarTimelogBody(payload),
        );
        const timeLogId = isIdSet(response?.timelog?.id) ? response.timelog.id : id;
        if (!timeLogId) throw new Error('Failed to log calendar-event time - unexpected response');
        return { timeLogId };
      },
    );
    tellWindows();
    return logged;
  }

  async function markTaskComplete(
    taskId: ServiceId,
    options: TimeLoggingOptions = {},
  ): Promise<void> {
    const { client } = clientFor(options);
    const path = unsent(() => `tasks/${pathSegment(taskId)}/complete.json`);
    await recorded(
      {
        after: () => ['Task marked as complete', { taskId }],
        failure: ['Error marking task complete', { taskId }],
      },
      () => client.put(path),
    );
  }

  async function updateTimelog(
    timeLogId: ServiceId,
    changes: TimelogChanges,
    options: TimeLoggingOptions = {},
  ): Promise<void> {
    const { target, client } = clientFor(options);
    const path = timelogPath(timeLogId);
    const key = `${target.uuid}|${path}`;
    const earlier = changesUnderWay.get(key);
    const change = recorded(
      {
        before: ['Updating time entry', { timeLogId, fields: Object.keys(changes) }],
        after: () => ['Time entry updated', { timeLogId }],
        failure: ['Error updating time entry', { timeLogId }],
      },
      async () => {
        // The service keeps what arrives last, and that has to be what the person said last.
        await earlier;
        await client.patch(path, timelogPatchBody(changes));
      },
    );
    const ended = change.catch(() => {});
    changesUnderWay.set(key, ended);
    // One that waits its turn isn't on its way yet, and would be gone with the window.
    const letGo = earlier ? holdWindow() : saveBeforeQuit(() => ended);
    void ended.then(() => {
      letGo();
      if (changesUnderWay.get(key) === ended) changesUnderWay.delete(key);
    });
    await change;
  }

  async function deleteTimelog(
    timeLogId: ServiceId,
    options: TimeLoggingOptions = {},
  ): Promise<void> {
    const { client } = clientFor(options);
    const path = timelogPath(timeLogId);
    await recorded(
      {
        before: ['Deleting time entry', { timeLogId }],
        after: () => ['Time entry deleted', { timeLogId }],
        failure: ['Error deleting time entry', { timeLogId }],
      },
      () => client.delete(path),
    );
  }

  function buildTimeEntryPayload(
    entry: LoggedTimeFields,
    account: AccountRecord | null = accounts.currentAccount,
  ): TimeEntryPayload {
    if (!account) throw notSent('No account selected');
    return timeEntryPayload(entry, account.account.user.id);
  }

  return {
    logTime,
    logTimeToTask,
    logTimeToProject,
    logTimeForCalendarEvent,
    markTaskComplete,
    updateTimelog,
    deleteTimelog,
    buildTimeEntryPayload,
  };
}

const timelogPath = (timeLogId: ServiceId) =>
  unsent(() => `projects/api/v3/time/${pathSegment(timeLogId)}.json`);

const notSent = (message: string) => new ApiError(message, { notSent: true });

/** What fails before the request exists has surely saved nothing. */
function unsent<Result>(prepare: () => Result): Result {
  try {
    return prepare();
  } catch (error) {
    throw notSent(messageOf(error));
  }
}

/** Only then is there a new time log. */
function isCreated(answer: Partial<TimeEntryAnswer> | null): answer is TimeEntryAnswer {
  return answer?.STATUS === 'OK' && isIdSet(answer.timeLogId);
}

/** So that they refresh what depends on logged time. */
function tellWindows(): void {
  pageBridge().broadcastTimeLogged?.();
}
