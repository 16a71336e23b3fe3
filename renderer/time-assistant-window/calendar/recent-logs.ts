import { isIdSet } from '@common/service/ids';
import type { LogTarget } from '@common/time-assistant/records/suggestions';
import type { CalendarEntry, EntryTimelog, JustLogged } from './records';

/** How long the service may take to report the time log of an event of another maker's calendar. */
export const CONFIRM_WINDOW_MS = 60_000;

interface RecentLog {
  timelog: EntryTimelog;
  loggedAt: number;
  confirmWindowMs: number;
}

const keyOf = (accountUuid: string, eventId: string): string => `${accountUuid}:${eventId}`;

/** What was logged from this page, and the service may not report yet. */
export const recentCalendarLogs = new Map<string, RecentLog>();

/** Where time went, as a time log names it. */
export const loggedTo = ({
  projectId,
  projectName,
  taskId,
  taskName,
}: Partial<LogTarget>): Pick<JustLogged, 'project' | 'task'> => ({
  project: isIdSet(projectId) ? { id: projectId, name: projectName ?? '' } : null,
  task: isIdSet(taskId) ? { id: taskId, name: taskName ?? '' } : null,
});

export function rememberCalendarLog(
  accountUuid: string,
  eventId: string,
  logged: JustLogged,
  confirmWindowMs = CONFIRM_WINDOW_MS,
): EntryTimelog {
  const timelog = { isBillable: false, description: '', timeLogged: null, ...logged };
  recentCalendarLogs.set(keyOf(accountUuid, eventId), {
    timelog,
    loggedAt: Date.now(),
    confirmWindowMs,
  });
  return timelog;
}

/** Takes over what was changed about a time log; `change` answers null for one that was deleted. */
export function changeRecentLogs(change: (timelog: EntryTimelog) => EntryTimelog | null): boolean {
  let isChanged = false;
  for (const [key, recent] of recentCalendarLogs) {
    const timelog = change(recent.timelog);
    if (timelog === recent.timelog) continue;
    isChanged = true;
    if (timelog) recentCalendarLogs.set(key, { ...recent, timelog });
    else recentCalendarLogs.delete(key);
  }
  return isChanged;
}

/** The entry with its remembered log, unless the service has had the time to tell. */
export function withRecentLog(
  accountUuid: string,
  entry: CalendarEntry,
  readAt: number,
): CalendarEntry {
  const key = keyOf(accountUuid, entry.id);
  const recent = recentCalendarLogs.get(key);
  if (!recent) return entry;
  if (!entry.timelog && readAt - recent.loggedAt < recent.confirmWindowMs) {
    return { ...entry, timelog: recent.timelog };
  }
  recentCalendarLogs.delete(key);
  return entry;
}
