import { messageOf } from '@common/errors/message-of';
import type { LiveTimer } from '@common/timers/records';
import { log } from '../log';
import { isClearedThere, isHeardInTime, isPausedHere, notPausedHere } from '../running-timer';
import type { TimerChanges, UpdateOptions } from '../timer-changes';
import type { TimerList } from '../timer-list';
import { clientForTimer, isNotFound } from './client-for-timer';
import { pauseThere } from './pause-there';

const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 60_000;

interface LatePausesOptions {
  list: TimerList;
  changes: TimerChanges;
  isStarting: (id: string) => boolean;
  /** One window tries again for all. */
  triesAgain: () => boolean;
}

/** Timers that gave way here run on at the service until it hears of it, which may take hours. */
export function createLatePauses({ list, changes, isStarting, triesAgain }: LatePausesOptions) {
  const underWay = new Set<string>();
  let retry: ReturnType<typeof setTimeout> | undefined;
  let retryMs = FIRST_RETRY_MS;

  /** Its account may have been left since, whose timers are read from the disk again. */
  const update = (timer: LiveTimer, fields: Partial<LiveTimer>) =>
    changes.updateTimer(timer._id, fields, { skipSync: true, left: timer });

  const isOwed = ({ _id, pausedAt, lumivaneTimerId, active }: LiveTimer): boolean =>
    Boolean(pausedAt && lumivaneTimerId && !active && !isStarting(_id));

  /** Pauses it there. Answers what changes here when somebody did, or started it anew elsewhere. */
  async function settle(
    timer: LiveTimer,
    id: number,
    isFirst: boolean,
  ): Promise<Partial<LiveTimer> | null> {
    const { time } = timer;
    const there = isFirst && !timer.leftRun ? undefined : await clientForTimer(timer).getTimer(id);
    if (there && isClearedThere(timer, there)) return { ...notPausedHere(timer, true), time: 0 };
    if (there && !isPausedHere(timer, there)) return notPausedHere(timer);
    if (timer.leftRun && there?.running === false) return notPausedHere(timer);
    const paused = there?.running === false ? there : await pauseThere(timer, id);
    const counted = Number(paused?.duration) + (timer.uncountedThere ?? NaN);
    // An answer that is older than the pause has none of the run that it ended.
    if (!paused?.running && counted < time && timer.time === time) {
      await update(timer, { time: Math.max(0, counted) });
    }
    return null;
  }

  /** Answers whether the service knows all now. */
  async function tell(timer: LiveTimer, isFirst: boolean, sendsTime: boolean): Promise<boolean> {
    const { _id, pausedAt, lumivaneTimerId: id } = timer;
    if (!pausedAt || !id) return true;
    const isStill = (): boolean => timer.pausedAt === pausedAt && isOwed(timer);
    try {
      const changed = await settle(timer, id, isFirst);
      if (!isStill()) return true;
      if (changed) {
        await update(timer, changed);
        return true;
      }
    } catch (error) {
      if (isNotFound(error)) {
        // The next look at the service's timers takes it away here, too.
        await update(timer, { pausedAt: null });
        return true;
      }
      const data = { timerId: _id, lumivaneTimerId: id, error: messageOf(error) };
      log.warn('Could not pause a timer on Lumivane yet that gave way here', data);
      if (isStill()) await update(timer, { syncStatus: 'error' });
      return false;
    }
    if (sendsTime || !isHeardInTime(pausedAt, Date.now())) {
      const options: UpdateOptions = { pushFields: ['time'], left: timer };
      if (!(await changes.updateTimer(timer._id, {}, options))) return false;
      if (isStill()) await update(timer, { pausedAt: null });
      return true;
    }
    const pendingSync = timer.pendingSync.filter((field) => field !== 'time');
    const syncStatus = pendingSync.length > 0 ? 'error' : 'synced';
    const lastSyncedAt = new Date().toISOString();
    await update(timer, { pausedAt: null, pendingSync, syncStatus, lastSyncedAt });
    return true;
  }

  async function send(timer: LiveTimer, isFirst: boolean, sendsTime: boolean): Promise<void> {
    if (!isOwed(timer) || underWay.has(timer._id)) return;
    underWay.add(timer._id);
    const isDone = await tell(timer, isFirst, sendsTime).finally(() => underWay.delete(timer._id));
    if (!isDone) sendLater();
    // It ran and gave way once more meanwhile.
    else if (list.find(timer._id) === timer) await send(timer, true, true);
  }

  function sendLater(): void {
    if (!triesAgain()) return;
    retry ??= setTimeout(() => {
      retry = undefined;
      retryMs = Math.min(2 * retryMs, LONGEST_RETRY_MS);
      void sendAll();
    }, retryMs);
  }

  async function sendAll(): Promise<void> {
    await Promise.all(list.timers.value.map((timer) => send(timer, false, true)));
  }

  return {
    /** Right after a timer gave way. `sendsTime`: also when the service's own count may do. */
    send: (timer: LiveTimer, { sendsTime }: { sendsTime: boolean }): Promise<void> =>
      send(timer, true, sendsTime),

    /** The service answers again, or another window left something to tell. */
    sendAllNow(): void {
      clearTimeout(retry);
      retry = undefined;
      retryMs = FIRST_RETRY_MS;
      if (triesAgain()) void sendAll();
    },
  };
}
