import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { isIdSet } from '@common/service/ids';
import { formatMinutes } from '@common/time/minutes-text';
import type { LogPayload } from '@common/time-logging/records';
import type { LiveTimer } from '@common/timers/records';
import { useLogger } from '@shared/page/useLogger';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import { useTimerStore } from '@shared/timers/timer-store';

/** Writing a log takes a while. What the timer counts meanwhile is worth a word from here on. */
const WORTH_LOGGING_S = 5 * 60;

interface Settling {
  marksComplete: boolean;
  resetsTimer: boolean;
}

/** What becomes of a timer and its task once the time is logged. */
export function useTimerSettling(timer: LiveTimer) {
  const logger = useLogger();
  const timers = useTimerStore();
  const { markTaskComplete } = useTimeLogging();
  // Only needed at the end: nobody waits for them to write.
  const loaded = timers.loadTimers();

  async function complete({ taskId }: LogPayload, account: AccountRecord): Promise<string> {
    if (!isIdSet(taskId)) return '';
    try {
      await markTaskComplete(taskId, { account });
      return '';
    } catch (error) {
      const data = { taskId, error: messageOf(error) };
      void logger.error('LogTime', 'Logged, but could not mark the task complete', data);
      return "the task couldn't be marked complete";
    }
  }

  async function settle(reset: boolean): Promise<string> {
    try {
      await loaded;
      await timers.settleLoggedTimer(timer._id, { reset, running: timer.active });
      return '';
    } catch (error) {
      const message = messageOf(error);
      const data = { timerId: timer._id, error: message };
      void logger.error('LogTime', 'Logged, but could not settle the timer', data);
      return message.charAt(0).toLowerCase() + message.slice(1).replace(/\.$/, '');
    }
  }

  /** The timer goes on while the form is open, and its time is about to go. */
  async function tellUnlogged({ minutes }: LogPayload): Promise<string> {
    const timers = await window.desktop.dbLoadTimers().catch(() => []);
    const counted = timers.find(({ _id }) => _id === timer._id)?.time ?? 0;
    const unlogged = counted - Math.max(timer.time, minutes * 60);
    if (unlogged < WORTH_LOGGING_S) return '';
    return `the timer counted another ${formatMinutes(unlogged / 60)} meanwhile, which isn't logged`;
  }

  /** Answers what went wrong, as a sentence. */
  return async function settleTimer(
    payload: LogPayload,
    account: AccountRecord,
    { marksComplete, resetsTimer }: Settling,
  ): Promise<string> {
    const failures = [
      await tellUnlogged(payload),
      marksComplete ? await complete(payload, account) : '',
      await settle(resetsTimer),
    ].filter(Boolean);
    return failures.length ? `Your time was logged, but ${failures.join(' and ')}.` : '';
  };
}
