import { messageOf } from '@common/errors/message-of';
import type { LiveTimer } from '@common/timers/records';
import { log } from './log';
import { clientForTimer, isNotFound } from './service/client-for-timer';
import type { ServiceSteps } from './service/service-steps';
import type { TimerChanges } from './timer-changes';
import type { TimerList } from './timer-list';
import type { TimerRuns } from './timer-runs';

interface TimerRemovalOptions {
  list: TimerList;
  changes: TimerChanges;
  runs: TimerRuns;
  steps: ServiceSteps;
  notifyDeleted: (name: string) => void;
}

/** How timers end: deleted, or settled after their time was logged. */
export function createTimerRemoval({
  list,
  changes,
  runs,
  steps,
  notifyDeleted,
}: TimerRemovalOptions) {
  const { updateTimer, removeTimerLocally } = changes;

  async function deleteTimer(
    id: string,
    isManualDeletion = false,
    { quiet }: { quiet?: boolean } = {},
  ): Promise<boolean> {
    const timer = list.find(id);
    if (!timer) return true;
    const { name, active: wasActive, isSynced } = timer;
    const data = { timerId: id, name, wasActive, isSynced, isManualDeletion };
    log.info(`Deleting timer: ${name}`, data);
    if (isSynced && !(await steps.remove(timer, { quiet }))) return false;
    const isRemoved = await removeTimerLocally(id);
    if (isRemoved && !isManualDeletion) notifyDeleted(name);
    return !list.find(id);
  }

  /** For what the service didn't take: the time is gone here, and goes there with the next change. */
  async function clearHere(timer: LiveTimer): Promise<void> {
    if (timer.active) await runs.stopTimer(timer._id, true);
    const waits = timer.isSynced && timer.lumivaneTimerId;
    await updateTimer(
      timer._id,
      {
        time: 0,
        active: false,
        ...(waits && {
          pendingSync: [...new Set([...timer.pendingSync, 'time' as const])],
          syncStatus: 'error' as const,
        }),
      },
      { skipSync: true },
    );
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
  async function settleLoggedTimer(
    id: string,
    { reset = false, running }: { reset?: boolean; running?: boolean } = {},
  ): Promise<void> {
    const timer = list.find(id);
    if (!timer) {
      throw new Error(
        "The timer couldn't be found to clear. Clear it yourself so it isn't logged twice.",
      );
    }
    const wasRunning = running ?? timer.active;
    if (!reset) {
      if (await deleteTimer(id, true, { quiet: true })) return;
      await clearHere(timer);
      throw new Error(
        "The timer couldn't be deleted on Lumivane, so it was kept here with its time cleared.",
      );
    }
    if (timer.isSynced && wasRunning && !(await pauseOnService(timer))) {
      await clearHere(timer);
      throw new Error(
        "The timer couldn't be paused on Lumivane, so it's still running there. It was cleared here, and the change is sent the next time you start or stop it.",
      );
    }
    if (timer.active) await runs.stopTimer(id, true);
    if (await updateTimer(id, { time: 0, active: false }, { pushFields: ['time'] })) return;
    throw new Error(
      "The timer couldn't be reset on Lumivane. It was reset here, and the change is sent the next time you start or stop it.",
    );
  }

  return { deleteTimer, settleLoggedTimer };
}
