import { messageOf } from '@common/errors/message-of';
import type { LiveTimer, TimerRecord } from '@common/timers/records';
import { pageBridge } from '@shared/page/page-bridge';
import type { DeletionNotices } from './deletion-notices';
import { log } from './log';
import { clientForTimer, isNotFound } from './service/client-for-timer';
import type { ServiceSteps } from './service/service-steps';
import type { TimerChanges, UpdateOptions } from './timer-changes';
import type { TimerList } from './timer-list';
import type { TimerRuns } from './timer-runs';
import { pausedFor } from './running-timer';
import { loadedTimer } from './timer-record';
import { keepUnconfirmedLog } from './unconfirmed-log';

interface TimerRemovalOptions {
  list: TimerList;
  changes: TimerChanges;
  runs: TimerRuns;
  steps: ServiceSteps;
  notifyDeleted: (name: string) => void;
  notices: DeletionNotices;
}

interface DeleteOptions {
  quiet?: boolean;
  /** Leaves a timer alone that has time on the service, of which nobody may have told this page. */
  onlyEmpty?: boolean;
}

interface SettleOptions {
  reset?: boolean;
  running?: boolean;
  /** Seconds that aren't in the log. The timer stays, and keeps them. */
  unlogged?: number;
  /** The timer as it is stored, when somebody went over to another account meanwhile. */
  left?: TimerRecord;
}

/** How timers end: deleted, or settled after their time was logged. */
export function createTimerRemoval({
  list,
  changes,
  runs,
  steps,
  notifyDeleted,
  notices,
}: TimerRemovalOptions) {
  const { updateTimer, removeTimerLocally } = changes;

  async function deleteTimer(
    id: string,
    isManualDeletion = false,
    options: DeleteOptions = {},
  ): Promise<boolean> {
    const timer = list.find(id);
    return !timer || remove(timer, isManualDeletion, options);
  }

  async function remove(
    timer: LiveTimer,
    isManualDeletion: boolean,
    { quiet, onlyEmpty }: DeleteOptions,
  ): Promise<boolean> {
    const { _id: id, name, active: wasActive, isSynced } = timer;
    const data = { timerId: id, name, wasActive, isSynced, isManualDeletion };
    // Somebody may start it while the service is asked.
    const hasTime = (): boolean => timer.active || timer.time > 0 || runs.isStarting(id);
    if (onlyEmpty && ((await mayHaveTimeOnService(timer)) || hasTime())) return false;
    log.info(`Deleting timer: ${name}`, data);
    if (isSynced && !(await steps.remove(timer, { quiet }))) return false;
    if (isManualDeletion && !list.find(id)) {
      // The service's event was faster, here or in another window, and nobody need be told.
      notices.withdraw(id);
      pageBridge().broadcastTimerDeleted?.(id);
    }
    const isRemoved = await removeTimerLocally(id);
    if (isRemoved && !isManualDeletion) notifyDeleted(name);
    return !list.find(id);
  }

  async function mayHaveTimeOnService(timer: LiveTimer): Promise<boolean> {
    if (!timer.lumivaneTimerId) return false;
    try {
      const there = await clientForTimer(timer).getTimer(timer.lumivaneTimerId);
      return there !== undefined && (there.running || there.duration > 0);
    } catch (error) {
      return !isNotFound(error);
    }
  }

  /** Stops the timer here with the seconds that nobody logged. Answers whether the service knows. */
  async function leaveSeconds(
    timer: LiveTimer,
    seconds: number,
    givenOptions: UpdateOptions,
    changes: Partial<LiveTimer> = {},
  ): Promise<boolean> {
    const { _id, active } = timer;
    const options = { ...givenOptions, left: timer };
    if (active) await runs.stopTimer(_id, true);
    const cleared = { ...changes, time: 0, active: false };
    if (seconds <= 0) return updateTimer(_id, cleared, options);
    // A window that counts the timer itself lets go of it only at 0.
    await updateTimer(_id, cleared, { skipSync: true, left: timer });
    const startedAt = new Date(Date.now() - seconds * 1000).toISOString();
    return updateTimer(_id, { time: seconds, startedAt }, options);
  }

  /** For what the service didn't take: the time is gone here, and there as soon as it answers. */
  async function clearHere(timer: LiveTimer, unlogged: number): Promise<void> {
    const waiting: Partial<LiveTimer> =
      timer.isSynced && timer.lumivaneTimerId
        ? { ...pausedFor(timer.pendingSync, Date.now()), syncStatus: 'error' }
        : {};
    await leaveSeconds(timer, unlogged, { skipSync: true }, waiting);
    runs.catchUpOnService();
  }

  async function pauseOnService(timer: LiveTimer): Promise<boolean> {
    const { _id: timerId, lumivaneTimerId } = timer;
    if (!lumivaneTimerId) return true;
    try {
      await clientForTimer(timer).pauseTimer(lumivaneTimerId);
      return true;
    } catch (error) {
      if (isNotFound(error)) return true;
      const data = { timerId, lumivaneTimerId, error: messageOf(error) };
      log.error('Logged, but could not pause the timer on Lumivane', data);
      return false;
    }
  }

  /** After the timer's time was logged. Fails with a sentence for the user. */
  async function settleLoggedTimer(id: string, options: SettleOptions = {}): Promise<void> {
    const left = list.wasRemoved(id) ? undefined : options.left;
    const timer = list.find(id) ?? (left && loadedTimer(left, Date.now()));
    if (!timer) {
      throw new Error(
        "The timer couldn't be found to clear. Clear it yourself so it isn't logged twice.",
      );
    }
    try {
      await settle(timer, options);
    } finally {
      // Only now: until here the timer had the time that is logged.
      if (!list.wasRemoved(id)) await keepUnconfirmedLog(id, null);
    }
  }

  async function settle(
    timer: LiveTimer,
    { reset = false, running, unlogged = 0, left }: SettleOptions,
  ): Promise<void> {
    // Else it would begin to run as soon as the service answers.
    await runs.started(timer._id);
    // One that was left runs on there.
    const wasRunning = running || timer.active || left !== undefined;
    if (!reset && unlogged === 0) {
      if (await remove(timer, true, { quiet: true })) return;
      await clearHere(timer, 0);
      throw new Error(
        "The timer couldn't be deleted on Lumivane, so it was kept here with its time cleared.",
      );
    }
    if (timer.isSynced && wasRunning && !(await pauseOnService(timer))) {
      await clearHere(timer, unlogged);
      throw new Error(
        "The timer couldn't be paused on Lumivane, so it's still running there. It was cleared here, and the change is sent as soon as Lumivane answers.",
      );
    }
    if (await leaveSeconds(timer, unlogged, { pushFields: ['time'] })) return;
    await clearHere(timer, unlogged);
    throw new Error(
      "The timer couldn't be reset on Lumivane. It was reset here, and the change is sent as soon as Lumivane answers.",
    );
  }

  return { deleteTimer, settleLoggedTimer };
}
