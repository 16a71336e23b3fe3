import { messageOf } from '@common/errors/message-of';
import type { LiveTimer } from '@common/timers/records';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';
import { log } from './log';
import { runStateOf } from './run-state';
import { pushChanges, type PushOptions } from './service/push-changes';
import type { TimerList } from './timer-list';
import type { TimerStorage } from './timer-storage';
import type { TimerTick } from './timer-tick';

export interface UpdateOptions extends PushOptions {
  /** The change came from the service, or is none of its business. */
  skipSync?: boolean;
  /** The timer as it was when somebody went over to another account, whose timers are listed now. */
  left?: LiveTimer;
}

export type TimerChanges = ReturnType<typeof createTimerChanges>;

/** Changes of single timers here: in the list, on the disk and in the other windows. */
export function createTimerChanges(list: TimerList, storage: TimerStorage, tick: TimerTick) {
  const tellTray = (timer: LiveTimer): void => pageBridge().updateCurrentTimer?.(toPlain(timer));

  /** By timer, the last one on its way. */
  const timePushes = new Map<string, Promise<unknown>>();

  /** Of two times on their way at once, the older could arrive last, and bring back what was logged. */
  function inTurn<Result>(id: string, push: () => Promise<Result>): Promise<Result> {
    const former = timePushes.get(id);
    const pushed = former ? former.then(push, push) : push();
    timePushes.set(id, pushed);
    const forget = (): void => {
      if (timePushes.get(id) === pushed) timePushes.delete(id);
    };
    pushed.then(forget, forget);
    return pushed;
  }

  const recordOf = (id: string, { left }: UpdateOptions): LiveTimer | undefined =>
    list.find(id) ?? (list.wasRemoved(id) ? undefined : left);

  async function updateTimer(
    id: string,
    given: Partial<LiveTimer>,
    options: UpdateOptions = {},
  ): Promise<boolean> {
    const timer = recordOf(id, options);
    if (!timer) return true;
    const { skipSync, pushFields = [] } = options;
    const updates = Object.keys(given);
    log.info(`Updating timer: ${timer.name}`, { timerId: id, name: timer.name, updates, skipSync });
    const sendsTime =
      !skipSync && ('time' in given || [...pushFields, ...timer.pendingSync].includes('time'));
    // Its account may be left before its turn comes.
    const change = () => changeTimer(id, given, { ...options, left: timer });
    return sendsTime ? inTurn(id, change) : change();
  }

  async function changeTimer(
    id: string,
    given: Partial<LiveTimer>,
    { skipSync, left, ...pushOptions }: UpdateOptions,
  ): Promise<boolean> {
    const timer = recordOf(id, { left });
    if (!timer) return true;
    const mustPush = !skipSync && timer.isSynced && timer.lumivaneTimerId;
    if (mustPush && timer.active) tick.refresh();
    const before = { ...timer };
    const { pendingSync: waitedBefore, time: timeBefore } = before;
    if (mustPush && !timer.active && waitedBefore.includes('time')) {
      // Should the app end before the answer, nobody knows whether the service has it.
      timer.uncountedThere = undefined;
      void storage.saveTimerToDb(timer);
    }
    const { changes, reached } = mustPush
      ? await pushChanges(before, given, pushOptions)
      : { changes: given, reached: true };

    const current = list.find(id);
    if (!current) {
      // Its account was left meanwhile, and reads it from the disk when it is back.
      if (!list.wasRemoved(id)) await storage.saveTimerToDb(Object.assign(timer, changes));
      return reached;
    }
    // Another window may have logged it meanwhile.
    const isTimeNewer =
      mustPush && !('time' in changes) && !current.active && current.time !== timeBefore;
    if (mustPush && changes.pendingSync) {
      // What began to wait while the service answered isn't in what it got.
      const since = current.pendingSync.filter((field) => !waitedBefore.includes(field));
      if (isTimeNewer) since.push('time');
      changes.pendingSync = [...new Set([...changes.pendingSync, ...since])];
      if (since.length > 0) changes.syncStatus = current.syncStatus;
    }
    // The service repeats hundreds of timers that nobody changed, which needn't be drawn again.
    const isSeen = Object.entries(changes).some(
      ([field, value]) =>
        !['lastSyncedAt', 'restedAt'].includes(field) &&
        value !== current[field as keyof LiveTimer],
    );
    const beginsToWait =
      changes.pendingSync?.includes('time') && !current.pendingSync.includes('time');
    Object.assign(current, changes);
    // The tick tells it of a running one.
    if (changes.time !== undefined || (beginsToWait && !current.active)) {
      current.countedAt = Date.now();
    }
    // A running timer counts on from the time that it was given.
    if (changes.time !== undefined && current.active && list.runs.has(id)) {
      tick.followClock();
      list.runs.set(id, runStateOf(current, Date.now()));
    }
    if (isSeen) list.commit();
    else list.noteChange();
    await storage.saveTimerToDb(current);
    pageBridge().broadcastTimerUpdated?.(toPlain(current));
    if (isTimeNewer) void updateTimer(id, {}, { retryPending: true });
    return reached;
  }

  /** Ends a timer's run here. The time that it has now is the one that it keeps. */
  function stopLocally(timer: LiveTimer): Promise<boolean> {
    list.runs.delete(timer._id);
    timer.active = false;
    list.commit();
    const saved = storage.saveTimerToDb(timer);
    if (!list.hasRunning()) storage.stopAutoSave();
    tellTray(timer);
    return saved;
  }

  /** From this computer alone; what is on the service stays there. */
  async function removeTimerLocally(id: string): Promise<boolean> {
    const timer = list.find(id);
    // One that isn't here may have been left with its account.
    if (!timer && list.wasRemoved(id)) return false;
    if (timer?.active) {
      tick.catchUp();
      await stopLocally(timer);
    }
    list.remove(id);
    storage.forget(id);
    try {
      await window.desktop.dbDeleteById(id);
    } catch (error) {
      log.error('Error deleting timer from database', { timerId: id, error: messageOf(error) });
      return false;
    }
    pageBridge().broadcastTimerDeleted?.(id);
    return true;
  }

  return { updateTimer, stopLocally, removeTimerLocally, tellTray };
}
