import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { isIdSet } from '@common/service/ids';
import type { LogPayload } from '@common/time-logging/records';
import { keptTimeMessage, unloggedSeconds } from '@common/time-logging/timer-log';
import type { LiveTimer } from '@common/timers/records';
import { useLogger } from '@shared/page/useLogger';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import { useTimerStore } from '@shared/timers/timer-store';

interface Settling {
  marksComplete: boolean;
  resetsTimer: boolean;
}

/** A sentence as a part of another. */
const continued = (sentence: string): string =>
  sentence.charAt(0).toLowerCase() + sentence.slice(1).replace(/\.$/, '');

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

  async function settle(reset: boolean, unlogged: number): Promise<string> {
    try {
      await loaded;
      await timers.settleLoggedTimer(timer._id, { reset, running: timer.active, unlogged });
      return '';
    } catch (error) {
      const message = messageOf(error);
      const data = { timerId: timer._id, error: message };
      void logger.error('LogTime', 'Logged, but could not settle the timer', data);
      return continued(message);
    }
  }

  /** Answers what went wrong, as a sentence. */
  return async function settleTimer(
    payload: LogPayload,
    account: AccountRecord,
    { marksComplete, resetsTimer }: Settling,
  ): Promise<string> {
    // The window that counts the timer has written its time down.
    const stored = await window.desktop.dbLoadTimers().catch(() => null);
    const counted = stored?.find(({ _id }) => _id === timer._id);
    const { minutes } = payload;
    const unlogged = unloggedSeconds(counted?.time ?? 0, { seconds: timer.time, minutes });
    // Somebody may have deleted it while the form was open.
    const isGone = stored !== null && !counted;
    // Before its task ends: the window that counts the timer hears of that, and would write the time
    // that was just logged down again.
    const settled = isGone ? '' : await settle(resetsTimer, unlogged);
    const remarks = [
      unlogged > 0 ? continued(keptTimeMessage(unlogged)) : '',
      marksComplete ? await complete(payload, account) : '',
      settled,
    ].filter(Boolean);
    return remarks.length ? `Your time was logged, but ${remarks.join(' and ')}.` : '';
  };
}
