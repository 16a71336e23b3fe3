import { messageOf } from '@common/errors/message-of';
import type { LiveTimer, TimerRecord } from '@common/timers/records';
import { registerAccountTimers } from '@shared/accounts/account-timers';
import { useNotifications } from '@shared/notifications/useNotifications';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';
import { useSettingsStore } from '@shared/settings/settings-store';
import { defineStore } from 'pinia';
import { computed, ref, shallowRef, toRef } from 'vue';
import { createDeletionNotices } from './deletion-notices';
import { log } from './log';
import { cleanupOrphanedTimers } from './orphaned-timers';
import { waitingTime } from './own-time';
import { secondsAt } from './run-state';
import { createRunningTimes } from './running-times';
import { clientForTimer } from './service/client-for-timer';
import { createCreatedTimers } from './service/created-timers';
import { ownWrites } from './service/own-writes';
import { convertLumivaneTimerToLocal } from './service/service-timer';
import { createServiceSteps } from './service/service-steps';
import { createServiceSync } from './service/service-sync';
import { createStopAt } from './service/stop-at';
import { enrichTimerWithTaskDetails } from './service/task-details';
import { createTaskEvents } from './task-events';
import { createTimerChanges } from './timer-changes';
import { createTimerList } from './timer-list';
import { formatTime } from './timer-order';
import { createTimerIds, loadedTimer, newTimerRecord, type AddOptions } from './timer-record';
import { createTimerRemoval } from './timer-removal';
import { createTimerRuns } from './timer-runs';
import { createTimerSelection } from './timer-selection';
import { createTimerStorage, type TimerStorage } from './timer-storage';
import { createTimerTick } from './timer-tick';

/** The local timers that were paused because the list went on to another account. */
export interface AccountSwitchPause {
  timers: Pick<TimerRecord, '_id' | 'name'>[];
  accountUuid: string;
}

/**
 * The timers of one account, or of all. The Timer window's store counts and saves the running one;
 * the others change timers the same way, and all hear of each other's changes.
 */
export const useTimerStore = defineStore('timer', () => {
  const list = createTimerList();
  const tick = createTimerTick(list, () => storage.stopAutoSave());
  const storage: TimerStorage = createTimerStorage(list, tick);
  const selection = createTimerSelection(list);
  const changes = createTimerChanges(list, storage, tick);
  const notifyDeleted = (name: string): void => useNotifications().notifications.timerDeleted(name);
  const notices = createDeletionNotices(notifyDeleted);
  const steps = createServiceSteps({ list, changes, notifyDeleted });
  const select = (id: string): void => void (selection.selectedTimerId.value = id);
  const runs = createTimerRuns({ list, storage, tick, changes, steps, select });
  const times = createRunningTimes({ list, storage, tick });
  const removal = createTimerRemoval({ list, changes, runs, steps, notifyDeleted, notices });

  const nextId = createTimerIds();
  const loaded = ref(false);
  const syncedLoadError = shallowRef<unknown>(null);
  const websocketAuthenticated = ref(false);
  const switchListeners = new Set<(pause: AccountSwitchPause) => void>();
  let account: string | null = null;
  let loadCounter = 0;
  /** The last one that was begun. */
  let loading: Promise<unknown> = Promise.resolve();

  const sync = createServiceSync({
    list,
    changes,
    runs,
    notices,
    addTimer: (fields, options) => addTimer(fields, false, options),
    listAccount: () => account,
    loadNumber: () => loadCounter,
    isLoaded: () => loaded.value,
    setLoadError: (error) => void (syncedLoadError.value = error),
  });

  function newTimer(fields: Partial<TimerRecord>, { startedAt }: AddOptions): LiveTimer {
    const now = Date.now();
    return newTimerRecord(fields, nextId(now), Date.parse(startedAt ?? '') || now);
  }

  async function addTimer(
    fields: Partial<TimerRecord>,
    autoStart = false,
    options: AddOptions = {},
  ): Promise<LiveTimer | null> {
    const timer = newTimer(fields, options);
    const { _id: timerId, name, project } = timer;
    log.info(`Adding timer: ${name}`, { timerId, name, project, autoStart });
    list.append(timer);
    try {
      await window.desktop.dbAddTimer(toPlain(timer));
    } catch (error) {
      log.error('Error adding timer to database', { timerId, error: messageOf(error) });
      list.remove(timerId);
      return null;
    }
    storage.remember(timer);
    if (options.select !== false) void selection.selectTimer(timer);
    if (autoStart) void runs.startTimer(timerId);
    return timer;
  }

  async function storeTimerForAccount(
    fields: Partial<TimerRecord>,
    options: AddOptions = {},
  ): Promise<LiveTimer | null> {
    const timer = newTimer(fields, options);
    const { _id: timerId, uuid: accountUuid } = timer;
    try {
      await window.desktop.dbAddTimer(toPlain(timer));
    } catch (error) {
      const data = { timerId, error: messageOf(error) };
      log.error('Error storing a timer for another account', data);
      return null;
    }
    log.info('Stored a new timer for an account that is not shown', { timerId, accountUuid });
    // It may be shown again by now, and its timers were read before this one was there.
    await loading;
    if (account === accountUuid && !list.find(timerId)) {
      list.append(timer);
      storage.remember(timer);
    }
    return timer;
  }

  /** Another account's timers take the place of these. On the service, synced ones run on. */
  async function pauseBeforeReplacing(): Promise<LiveTimer[]> {
    runs.leaveList();
    const running = list.timers.value.filter(({ active }) => active);
    if (running.length === 0) return [];
    tick.followClock();
    const now = Date.now();
    for (const timer of running) {
      const run = list.runs.get(timer._id);
      if (run) Object.assign(timer, { time: Math.max(0, secondsAt(run, now)), countedAt: now });
      // What the service has of it may lack what it counted here.
      if (runs.isContested(timer._id)) Object.assign(timer, waitingTime(timer));
      list.runs.delete(timer._id);
      timer.active = false;
      const { _id: timerId, name, time, isSynced } = timer;
      const data = { timerId, name, time, isSynced };
      log.info('Stopped a running timer before the list was replaced', data);
    }
    tick.stop();
    storage.stopAutoSave();
    await storage.saveAllTimers().catch(() => undefined);
    const last = running.at(-1);
    if (last) changes.tellTray(last);
    return running.filter(({ isSynced, uuid }) => !isSynced && (!uuid || uuid === account));
  }

  function tellOfPause(paused: readonly LiveTimer[], accountUuid: string): void {
    const timers = paused.map(({ _id, name }) => ({ _id, name }));
    if (timers.length === 0) return;
    for (const listener of switchListeners) {
      try {
        listener({ timers, accountUuid });
      } catch (error) {
        const data = { error: messageOf(error) };
        log.warn('An account switch pause listener failed', data);
      }
    }
  }

  function loadTimers(accountUuid?: string | null): Promise<LiveTimer[]> {
    const load = changeTimers(accountUuid);
    loading = load.catch(() => undefined);
    return load;
  }

  async function changeTimers(accountUuid?: string | null): Promise<LiveTimer[]> {
    const former = account;
    const nextAccount = accountUuid || null;
    log.info('Loading timers from database', { accountUuid: nextAccount });
    const counted = new Set(list.runs.keys());
    const paused = await pauseBeforeReplacing();
    const timers = await replaceTimers(nextAccount);
    if (!former || !nextAccount || former === nextAccount) return timers;
    // Somebody who signs in anew can get another id, and their timers with it: what ran runs on.
    const stayed = paused.filter(({ _id }) => account === nextAccount && list.find(_id));
    for (const { _id } of stayed) if (counted.has(_id)) void runs.startTimer(_id, true);
    tellOfPause(
      paused.filter((timer) => !stayed.includes(timer)),
      former,
    );
    return timers;
  }

  async function replaceTimers(nextAccount: string | null): Promise<LiveTimer[]> {
    try {
      const number = ++loadCounter;
      const documents = await window.desktop.dbLoadTimers(nextAccount ? { uuid: nextAccount } : {});
      if (number !== loadCounter) {
        const data = { accountUuid: nextAccount };
        log.info('A newer timer load superseded this one', data);
        return list.timers.value;
      }
      takeDocuments(documents, nextAccount);
      loaded.value = true;
      return list.timers.value;
    } catch (error) {
      log.error('Error loading timers', { error: messageOf(error) });
      loaded.value = true;
      return [];
    }
  }

  function takeDocuments(documents: readonly TimerRecord[], nextAccount: string | null): void {
    if (!Array.isArray(documents)) return;
    if (nextAccount !== account) syncedLoadError.value = null;
    account = nextAccount;
    const now = Date.now();
    const timers = documents.map((document) => loadedTimer(document, now));
    list.replace(timers);
    selection.forgetChoice();
    storage.rememberAll(timers);
    log.info(`Loaded ${timers.length} timers`, { count: timers.length });
    const last = list.find(useSettingsStore().lastSelectedTimerId);
    if (!last) return;
    void selection.preselectTimer(last);
    log.info('Restored last selected timer', { timerId: last._id, name: last.name });
  }

  const addCreatedTimer = createCreatedTimers({
    list,
    records: sync,
    changes,
    runs,
    addTimer: (fields, options) => addTimer(fields, false, options),
    storeTimerForAccount,
    settledAccount: () => loading.then(() => account),
  });

  async function deleteTimersForAccount(accountUuid: string): Promise<void> {
    if (!accountUuid) return;
    log.info('Removing all timers for account from this computer', { accountUuid });
    const timers = list.timers.value.filter(({ uuid }) => uuid === accountUuid);
    log.info(`Found ${timers.length} timers to remove for account`, { accountUuid });
    for (const { _id } of timers) await changes.removeTimerLocally(_id);
    log.info('Finished removing timers for account', { accountUuid });
  }

  function takeUpdate(incoming: LiveTimer): void {
    const timer = list.find(incoming._id);
    if (!timer) return;
    const { _id: timerId, name } = timer;
    log.info('Updating timer from another window', { timerId, name });
    if (timer.lumivaneTimerId) ownWrites.note(timer.lumivaneTimerId);
    const wasLoggedAndReset = incoming.time === 0 && !incoming.active;
    if (timer.active && !wasLoggedAndReset) {
      // The other window has an older time of the timer that runs here.
      const { active, selected, time, startedAt, pausedAt, restedAt } = timer;
      Object.assign(timer, incoming, { active, selected, time, startedAt, pausedAt, restedAt });
    } else {
      if (timer.active) list.runs.delete(timerId);
      Object.assign(timer, incoming, { selected: timer.selected });
    }
    storage.follow(timer);
    list.commit();
    if (timer.pausedAt) runs.catchUpOnService();
  }

  function takeDeletion(timerId: string): void {
    notices.withdraw(timerId);
    const timer = list.find(timerId);
    if (!timer) return;
    log.info('Removing timer deleted by another window', { timerId, name: timer.name });
    if (timer.lumivaneTimerId) ownWrites.note(timer.lumivaneTimerId);
    list.remove(timerId);
    storage.forget(timerId);
    if (!list.hasRunning()) storage.stopAutoSave();
  }

  pageBridge().onTimerDeleted?.(takeDeletion);
  pageBridge().onTimerUpdated?.((timer) => takeUpdate(timer as LiveTimer));
  pageBridge().onUnconfirmedLog?.(({ _id, unconfirmedLog }) => {
    const timer = list.find(_id);
    if (!timer) return;
    timer.unconfirmedLog = unconfirmedLog;
    list.publish();
  });
  registerAccountTimers({ loadTimers, deleteTimersForAccount });

  const selectedTimer = computed(() => {
    const timer = list.timers.value.find(({ _id }) => _id === selection.selectedTimerId.value);
    return timer ? { ...timer } : null;
  });

  return {
    timers: list.timers,
    elapsedById: list.elapsedById,
    totalSeconds: list.totalSeconds,
    visibleTimers: list.visibleTimers,
    searchText: toRef(list.order.value, 'searchText'),
    sortCol: toRef(list.order.value, 'sortCol'),
    sortDesc: toRef(list.order.value, 'sortDesc'),
    loaded,
    syncedLoadError,
    syncedLoadFailed: computed(() => syncedLoadError.value !== null),
    websocketAuthenticated,
    selectedTimer,
    totalTime: computed(() => formatTime(list.totalSeconds.value)),
    selectedTimers: computed(() => list.timers.value.filter(({ selected }) => selected)),
    selectedTimerIds: computed(
      () => new Set(list.timers.value.flatMap(({ selected, _id }) => (selected ? [_id] : []))),
    ),
    selectedElapsed: computed(
      () => list.elapsedById.value.get(selection.selectedTimerId.value ?? '') ?? 0,
    ),
    activeTimer: computed(() => {
      const timer = list.timers.value.find(({ active }) => active);
      return timer && { ...timer };
    }),
    syncedTimers: computed(() => list.timers.value.filter(({ isSynced }) => isSynced)),

    loadTimers,
    addTimer,
    storeTimerForAccount,
    addCreatedTimer,
    followCreation: runs.followCreation,
    deleteTimersForAccount,
    cleanupOrphanedTimers,
    listAccount: () => account,
    onAccountSwitchPaused(listener: (pause: AccountSwitchPause) => void): () => void {
      switchListeners.add(listener);
      return () => void switchListeners.delete(listener);
    },

    saveTimerToDb: storage.saveTimerToDb,
    saveAllTimers: storage.saveAllTimers,
    allowAutoSave: storage.allowAutoSave,
    startAutoSave: storage.startAutoSave,
    stopAutoSave: storage.stopAutoSave,

    ...selection,
    startTimer: runs.startTimer,
    stopTimer: runs.stopTimer,
    toggleTimer: runs.toggleTimer,
    isWaiting: runs.isWaiting,
    isJustTold: runs.isJustTold,
    allStarted: runs.allStarted,
    ...times,
    toggleSelectedTimer(): void {
      if (selectedTimer.value) runs.toggleTimer(selectedTimer.value);
    },
    updateTimer: changes.updateTimer,
    ...removal,

    changeSort(column: keyof LiveTimer): void {
      const order = list.order.value;
      order.sortDesc = order.sortCol === column && !order.sortDesc;
      order.sortCol = column;
    },
    clearSearch(): void {
      list.order.value.searchText = '';
    },
    formatTime,
    getTimerDisplay: ({ time }: Pick<TimerRecord, 'time'>) => formatTime(time),
    getElapsedSeconds: (id: string) => list.elapsedById.value.get(id) ?? 0,
    /** With the time that it has now: `selectedTimer` has that of the last change to the list. */
    getSelectedTimerSnapshot(): LiveTimer | null {
      tick.refresh();
      const timer = list.find(selection.selectedTimerId.value);
      return timer ? { ...timer } : null;
    },

    ...sync,
    clientForTimer,
    convertLumivaneTimerToLocal,
    enrichTimerWithTaskDetails,
    stopSyncedTimerAt: createStopAt({ list, runs, changes, timeAt: times.timeAt }),
    pushPendingToLumivane(id: string): Promise<boolean> {
      const timer = list.find(id);
      return timer ? steps.pushPending(timer) : Promise.resolve(true);
    },
    handleTaskEvent: createTaskEvents({
      list,
      updateTimer: changes.updateTimer,
      deleteTimer: (id, options) => removal.deleteTimer(id, false, options),
    }),
    setWebSocketAuthenticated(isAuthenticated: boolean): void {
      websocketAuthenticated.value = isAuthenticated;
      log.info(`WebSocket authentication state changed: ${isAuthenticated}`);
    },
  };
});
