import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient, type AccountClient } from '@shared/api/api-client';
import { ApiError } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { holdWindow } from '@shared/page/hold-window';
import { useLogger } from '@shared/page/useLogger';
import { reactive, readonly } from 'vue';
import { logEvent } from './log-event';
import { logFailureText, notLoggedText } from './log-failure';
import { NOT_LOGGED, OUTDATED, type LogRun } from './log-run';
import { logTimeBlock } from './log-time-block';
import { rememberCalendarLog } from './recent-logs';
import type { CalendarEntry, CalendarLogAction, CalendarLogResult } from './records';

export interface CalendarLogging {
  /** The entries that are being logged. */
  loggingIds: ReadonlySet<string>;
  /**
   * Carries out a direct action, and tells the person what went wrong. `onWriteSent` comes just before
   * the first write on a time block.
   */
  logCalendarEntry(
    entry: CalendarEntry,
    action: CalendarLogAction,
    options?: { onWriteSent?: () => void },
  ): Promise<CalendarLogResult>;
}

/** The whole page's: a view that is left and opened again must not log an entry a second time. */
const loggingIds = reactive(new Set<string>());

export function useCalendarLogging(): CalendarLogging {
  const accounts = useAccountStore();
  const logger = useLogger();
  const toasts = useToasts();

  function pinnedClient(entry: CalendarEntry, account: AccountRecord | null): AccountClient | null {
    try {
      return apiClient.forAccount(account);
    } catch (error) {
      const message = 'Not logging from the Calendar column: the account has no API endpoint';
      const data = { eventId: entry.id, error: messageOf(error) };
      void logger.warn('TimeAssistant', message, data);
      toasts.error(`${notLoggedText(entry)} Try again in a moment.`);
      return null;
    }
  }

  async function carryOut(run: LogRun): Promise<CalendarLogResult> {
    const { entry, account, isCurrent } = run;
    try {
      const result = await (entry.isTimeBlock ? logTimeBlock(run) : logEvent(run));
      if (!result.timelog) return result;
      // Also when nobody looks at this account now: it isn't offered again on the way back.
      rememberCalendarLog(account.uuid, entry.id, result.timelog);
      return isCurrent() ? result : { logged: true, timelog: null };
    } catch (error) {
      const data = { eventId: entry.id, timeBlock: entry.isTimeBlock, error: messageOf(error) };
      void logger.error('TimeAssistant', 'Logging from the Calendar column failed', data);
      toasts.error(logFailureText(error, entry, run.action.target));
      // What never left this computer has changed nothing there.
      const isUnsent = error instanceof ApiError && error.notSent;
      return isUnsent && !run.filledTask ? NOT_LOGGED : OUTDATED;
    }
  }

  return {
    loggingIds: readonly(loggingIds),

    async logCalendarEntry(entry, action, { onWriteSent = () => {} } = {}) {
      if (action.kind !== 'direct' || loggingIds.has(entry.id)) return NOT_LOGGED;
      const account = accounts.currentAccount;
      const client = pinnedClient(entry, account);
      if (!client || !account) return NOT_LOGGED;
      const isCurrent = (): boolean => accounts.currentAccount?.uuid === account.uuid;
      const run: LogRun = { entry, action, account, client, isCurrent, onWriteSent };
      loggingIds.add(entry.id);
      const letGo = holdWindow();
      try {
        const result = await carryOut(run);
        return run.filledTask ? { ...result, filledTask: run.filledTask } : result;
      } finally {
        loggingIds.delete(entry.id);
        letGo();
      }
    },
  };
}
