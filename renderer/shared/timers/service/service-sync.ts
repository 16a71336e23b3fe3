import { messageOf } from '@common/errors/message-of';
import type { ServiceId } from '@common/service/ids';
import type { LiveTimer, ServiceEvent, ServiceTimer, TimerRecord } from '@common/timers/records';
import type { useAccountStore } from '@shared/accounts/account-store';
import type { DeletionNotices } from '../deletion-notices';
import { log } from '../log';
import { isPausedHere } from '../running-timer';
import type { TimerChanges } from '../timer-changes';
import type { TimerList } from '../timer-list';
import type { TimerRuns } from '../timer-runs';
import { ownWrites } from './own-writes';
import { convertLumivaneTimerToLocal, idAsNumber, withoutPendingFields } from './service-timer';
import { nameServiceTimer } from './task-details';
import { timersApi } from './timers-api';

const CATCH_UP_DELAY_MS = 1500;

const ADDED = ['add', 'added', 'start', 'started'];
const CHANGED = ['edit', 'edited', 'resume', 'resumed', 'pause', 'paused'];
const DELETED = ['delete', 'deleted'];

type AccountStore = Pick<ReturnType<typeof useAccountStore>, 'currentAccount'>;

interface ServiceSyncOptions {
  list: TimerList;
  changes: TimerChanges;
  runs: TimerRuns;
  addTimer: (
    fields: Partial<TimerRecord>,
    options?: { select?: boolean },
  ) => Promise<LiveTimer | null>;
  notices: DeletionNotices;
  listAccount: () => string | null;
  /** Grows with each load of the list. */
  loadNumber: () => number;
  isLoaded: () => boolean;
  setLoadFailed: (hasFailed: boolean) => void;
}

/** Until when a timer's time here holds what it ran on the service. */
function countedUntil({ pendingSync, countedAt, startedAt, lastSyncedAt }: LiveTimer): number {
  // The app was closed, or showed another account.
  if (pendingSync.includes('time')) return Math.max(countedAt ?? NaN, Date.parse(startedAt ?? ''));
  // Since the service's answer other timers may have taken a while.
  return pendingSync.length === 0 ? Date.parse(lastSyncedAt ?? '') : NaN;
}

/** What a record takes over. It was paused here until somebody starts it anew. */
function fieldsFor(
  record: LiveTimer,
  serviceTimer: ServiceTimer,
  converted: Partial<TimerRecord>,
): Partial<TimerRecord> {
  const isStartedAnew = record.pausedAt && !isPausedHere(record, serviceTimer);
  return { ...withoutPendingFields(record, converted), ...(isStartedAnew && { pausedAt: null }) };
}

/** One piece of work for one account; it ends quietly when the list becomes another's. */
interface Job {
  /** When the service told of it by itself. */
  heardAt?: number;
  accountUuid: string;
  accountStore: AccountStore;
  isCurrent(): boolean;
}

/** Keeps the timers of the list in step with those of the service, one piece of work at a time. */
export function createServiceSync({
  list,
  changes,
  runs,
  addTimer,
  notices,
  listAccount,
  loadNumber,
  isLoaded,
  setLoadFailed,
}: ServiceSyncOptions) {
  let queue: Promise<unknown> = Promise.resolve();
  let catchUp: ReturnType<typeof setTimeout> | undefined;

  function runInSyncQueue<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = queue.then(work);
    queue = result.catch(() => undefined);
    return result;
  }

  function jobFor(accountStore: AccountStore, accountUuid: string, heardAt?: number): Job {
    const number = loadNumber();
    const isCurrent = (): boolean =>
      loadNumber() === number &&
      listAccount() === accountUuid &&
      accountStore.currentAccount?.uuid === accountUuid;
    return { accountUuid, accountStore, heardAt, isCurrent };
  }

  const update = (id: string, fields: Partial<TimerRecord>) =>
    changes.updateTimer(id, fields, { skipSync: true });

  function findTimerByLumivaneId(id: ServiceId, accountUuid: string): LiveTimer | undefined {
    const wanted = idAsNumber(id);
    return list.timers.value.find(
      ({ lumivaneTimerId, uuid }) => uuid === accountUuid && idAsNumber(lumivaneTimerId) === wanted,
    );
  }

  /** The timer that is being started here while the service already reports it. */
  function findUnlinkedTimerForTask(
    { taskId, projectId }: ServiceTimer,
    accountUuid: string,
  ): LiveTimer | undefined {
    const [task, project] = [idAsNumber(taskId), idAsNumber(projectId)];
    if (!task || !project) return undefined;
    const candidate = list.timers.value.find(
      (timer) =>
        timer.uuid === accountUuid &&
        timer.isSynced &&
        idAsNumber(timer.taskId) === task &&
        idAsNumber(timer.projectId) === project,
    );
    return candidate?.lumivaneTimerId ? undefined : candidate;
  }

  const recordOf = (timer: ServiceTimer, accountUuid: string): LiveTimer | undefined =>
    findTimerByLumivaneId(timer.id, accountUuid) ?? findUnlinkedTimerForTask(timer, accountUuid);

  async function activateRunningTimer(id: string | null, heardAt?: number): Promise<void> {
    const timer = list.find(id);
    // Starting it anew would stop and deselect whatever the person went on to beside it.
    if (!timer?.isSynced || (timer.active && list.runs.has(timer._id))) return;
    const { name, lumivaneTimerId } = timer;
    const data = { timerId: id, name, lumivaneTimerId };
    log.info('Activating running synced timer (skip API sync)', data);
    if (!timer.active) {
      const age = Math.floor((Date.now() - countedUntil(timer)) / 1000);
      if (age > 0) timer.time += age;
    }
    runs.followService(timer, heardAt);
  }

  async function loadSyncedTimers(accountStore: AccountStore): Promise<string | null> {
    return runInSyncQueue(async () => {
      const accountUuid = accountStore.currentAccount?.uuid;
      if (!accountUuid) {
        log.info('No current account, skipping synced timer load');
        return null;
      }
      if (listAccount() !== accountUuid) {
        const data = { accountUuid, listAccountUuid: listAccount() };
        log.info(
          'Timer list is not loaded for the current account, skipping synced timer load',
          data,
        );
        return null;
      }
      const job = jobFor(accountStore, accountUuid);
      try {
        return await reconcile(job);
      } catch (error) {
        log.error('Error loading synced timers', { error: messageOf(error) });
        console.error('Error loading synced timers:', error);
        if (job.isCurrent()) setLoadFailed(true);
        return null;
      } finally {
        runs.catchUpOnService();
      }
    });
  }

  /** Takes over what the service has. Answers the timer that runs there. */
  async function reconcile(job: Job): Promise<string | null> {
    const { accountUuid } = job;
    log.info('Loading synced timers from Lumivane API', { accountUuid });
    const linkedBefore = new Map(
      list.timers.value
        .filter((timer) => timer.isSynced && timer.uuid === accountUuid && timer.lumivaneTimerId)
        .map((timer) => [timer._id, timer.lumivaneTimerId]),
    );
    const dropAt = (stage: string): null => {
      const message = 'Account changed during synced timer load; dropping the rest';
      log.info(message, { accountUuid, stage });
      return null;
    };

    const asked = ownWrites.mark();
    const serviceTimers = await timersApi.getTimers();
    if (!job.isCurrent()) return dropAt('list');
    log.info(`Found ${serviceTimers.length} synced timers from API`);

    const running: LiveTimer[] = [];
    for (const serviceTimer of serviceTimers) {
      if (!job.isCurrent()) return dropAt('merge');
      // Started, stopped, changed or deleted here since.
      if (ownWrites.isNewerThan(asked, serviceTimer.id)) continue;
      const record = await takeOver(serviceTimer, job, asked);
      if (record === 'stale') return dropAt('enrich');
      if (record && serviceTimer.running && !record.pausedAt) running.push(record);
    }

    const known = new Set(serviceTimers.map(({ id }) => idAsNumber(id)));
    for (const [id, lumivaneTimerId] of linkedBefore) {
      if (!job.isCurrent()) return dropAt('reconcile');
      const timer = list.find(id);
      // A timer that was linked while this ran may be newer than the answer.
      if (!timer || timer.lumivaneTimerId !== lumivaneTimerId) continue;
      if (known.has(idAsNumber(lumivaneTimerId))) continue;
      await changes.removeTimerLocally(id);
      const data = { timerId: id, lumivaneTimerId, name: timer.name };
      log.info('Removing synced timer that no longer exists on server', data);
    }
    log.info('Synced timers loaded and reconciled successfully');
    setLoadFailed(false);
    const [last, ...earlier] = running.toSorted(
      (one, other) => Date.parse(other.startedAt ?? '') - Date.parse(one.startedAt ?? ''),
    );
    for (const timer of earlier) if (!timer.active) void runs.giveWay(timer);
    return last?._id ?? null;
  }

  async function addFromService(
    fields: Partial<TimerRecord>,
    { running }: ServiceTimer,
    options?: { select?: boolean },
  ): Promise<LiveTimer | null> {
    const added = await addTimer(fields, options);
    const { startedAt } = fields;
    // A new timer begins now, but this one runs since then.
    if (added && running && startedAt) await update(added._id, { startedAt });
    return added;
  }

  /** Null when what was done here meanwhile holds. */
  async function takeOver(
    serviceTimer: ServiceTimer,
    job: Job,
    asked: number,
  ): Promise<LiveTimer | 'stale' | null> {
    const converted = convertLumivaneTimerToLocal(serviceTimer, job.accountUuid);
    let record = findTimerByLumivaneId(serviceTimer.id, job.accountUuid);
    if (!record) {
      const detailed = await nameServiceTimer(converted, job.accountStore);
      if (!job.isCurrent()) return 'stale';
      record = recordOf(serviceTimer, job.accountUuid);
      if (!record) {
        const { lumivaneTimerId, taskId } = converted;
        log.info('Creating new synced timer', { lumivaneTimerId, taskId });
        // Whoever looks at another timer meanwhile goes on with that one.
        return addFromService(detailed, serviceTimer, { select: false });
      }
    }
    if (runs.isStarting(record._id)) {
      await runs.started(record._id);
      if (!job.isCurrent()) return 'stale';
      if (ownWrites.isNewerThan(asked, serviceTimer.id)) return null;
    }
    if (runs.isContested(record._id)) return null;
    const data = { timerId: record._id, lumivaneTimerId: converted.lumivaneTimerId };
    log.info('Updating existing synced timer', data);
    await update(record._id, fieldsFor(record, serviceTimer, converted));
    if (!serviceTimer.running && record.active) await runs.stopTimer(record._id, true);
    return record;
  }

  function requestSyncedTimersRefresh(accountStore: AccountStore, reason: string): boolean {
    if (!isLoaded() || !accountStore.currentAccount) return false;
    const alreadyScheduled = catchUp !== undefined;
    log.info('Synced timer catch-up requested', { reason, alreadyScheduled });
    catchUp ??= setTimeout(() => {
      catchUp = undefined;
      void loadSyncedTimers(accountStore).then((id) => activateRunningTimer(id));
    }, CATCH_UP_DELAY_MS);
    return true;
  }

  async function handleTimerEvent(
    event: ServiceEvent,
    ownSocketId: string | null,
    accountStore: AccountStore,
    relayedAccount?: string | null,
  ): Promise<void> {
    const { actionType, itemId, userId, socketId } = event;
    const heardAt = Date.now();
    await runInSyncQueue(async () => {
      const isEcho = Boolean(socketId && ownSocketId) && socketId === ownSocketId;
      log.info(`Received timer event: ${actionType}`, {
        actionType,
        itemId,
        userId,
        eventSocketId: socketId,
        currentSocketId: ownSocketId,
        willIgnore: isEcho,
      });
      if (isEcho) {
        const data = { actionType, itemId, socketId };
        log.info('Ignoring timer event from own socket (echo prevention)', data);
        return;
      }
      const accountUuid = accountStore.currentAccount?.uuid;
      if (!accountUuid) {
        log.warn('No current account, ignoring timer event');
      } else if (relayedAccount && relayedAccount !== accountUuid) {
        const data = { actionType, itemId };
        log.info('Ignoring timer event for an account that is no longer current', data);
      } else if (listAccount() !== accountUuid) {
        const message = 'Timer list is not loaded for the current account, ignoring timer event';
        log.info(message, { actionType, itemId });
      } else {
        await applyEvent(event, jobFor(accountStore, accountUuid, heardAt));
      }
    });
  }

  async function applyEvent({ actionType, itemId }: ServiceEvent, job: Job): Promise<void> {
    const id = idAsNumber(itemId);
    try {
      if (DELETED.includes(actionType)) await takeAway(id, job.accountUuid);
      else if ([...ADDED, ...CHANGED].includes(actionType)) await takeIn(id, job);
      else log.warn(`Unknown timer action type: ${actionType}`, { actionType, itemId });
    } catch (error) {
      const data = { actionType, itemId, error: messageOf(error) };
      log.error('Error handling timer event', data);
    }
  }

  /** The service tells of a change made here while it is still under way. */
  async function readSettled(id: number, accountUuid: string): Promise<ServiceTimer | undefined> {
    let record = findTimerByLumivaneId(id, accountUuid);
    for (;;) {
      if (record) await runs.started(record._id);
      await ownWrites.settled(id);
      const asked = ownWrites.mark();
      const serviceTimer = await timersApi.getTimer(id);
      // One that is being created here isn't linked yet.
      record = serviceTimer && recordOf(serviceTimer, accountUuid);
      const isStarting = record !== undefined && runs.isStarting(record._id);
      if (!isStarting && !ownWrites.isNewerThan(asked, id)) return serviceTimer;
    }
  }

  /** Reads the timer anew: an event says only that something changed. */
  async function takeIn(id: number, job: Job): Promise<void> {
    const serviceTimer = await readSettled(id, job.accountUuid);
    if (!job.isCurrent()) return;
    if (!serviceTimer) {
      log.warn('Timer not found in API response', { lumivaneTimerId: id });
      return;
    }
    if (recordOf(serviceTimer, job.accountUuid)) {
      await applyServiceTimer(serviceTimer, job);
      return;
    }
    const converted = convertLumivaneTimerToLocal(serviceTimer, job.accountUuid);
    const detailed = await nameServiceTimer(converted, job.accountStore);
    if (!job.isCurrent()) return;
    if (recordOf(serviceTimer, job.accountUuid)) {
      await applyServiceTimer(serviceTimer, job);
      return;
    }
    // Whoever started another one here since then goes on with that one.
    const select = runs.isLastStart(detailed.startedAt, job.heardAt);
    const added = await addFromService(detailed, serviceTimer, { select });
    const isRunning = serviceTimer.running;
    log.info('Added synced timer from WebSocket event', {
      lumivaneTimerId: id,
      timerId: added?._id,
      isRunning,
    });
    if (added && isRunning) await activateRunningTimer(added._id, job.heardAt);
  }

  async function applyServiceTimer(serviceTimer: ServiceTimer, { accountUuid, heardAt }: Job) {
    const record = recordOf(serviceTimer, accountUuid);
    if (!record || runs.isContested(record._id)) return;
    const ids = { lumivaneTimerId: serviceTimer.id, timerId: record._id };
    if (!record.lumivaneTimerId) {
      log.info('Linking the timer being started here to its Lumivane timer', ids);
    }
    const wasActive = record.active;
    const converted = convertLumivaneTimerToLocal(serviceTimer, accountUuid);
    await update(record._id, fieldsFor(record, serviceTimer, converted));
    if (record.pausedAt) {
      runs.catchUpOnService();
    } else if (serviceTimer.running && !wasActive) {
      log.info('Timer is now running, activating it', ids);
      await activateRunningTimer(record._id, heardAt);
    } else if (!serviceTimer.running && wasActive) {
      log.info('Timer is now paused, stopping it', ids);
      await runs.stopTimer(record._id, true);
    }
    log.info('Updated synced timer from WebSocket event', ids);
  }

  async function takeAway(id: number, accountUuid: string): Promise<void> {
    const record = findTimerByLumivaneId(id, accountUuid);
    if (!record) {
      log.warn('Timer not found locally for deletion', { lumivaneTimerId: id });
      return;
    }
    const { _id, name } = record;
    if (await changes.removeTimerLocally(_id)) notices.tellSoon(_id, name);
    const data = { lumivaneTimerId: id, timerId: _id };
    log.info('Deleted synced timer from WebSocket event', data);
  }

  /** Brings known timers up to date. Answers those that the list lacks. */
  async function mergeSyncedTimers(serviceTimers: readonly ServiceTimer[], accountUuid: string) {
    const added = [];
    for (const lumivaneTimer of serviceTimers) {
      const timerData = convertLumivaneTimerToLocal(lumivaneTimer, accountUuid);
      const record = findTimerByLumivaneId(lumivaneTimer.id, accountUuid);
      const { lumivaneTimerId, taskId } = timerData;
      if (record) {
        log.info('Updating synced timer from API', { timerId: record._id, lumivaneTimerId });
        await update(record._id, withoutPendingFields(record, timerData));
      } else {
        log.info('Found new synced timer from API', { lumivaneTimerId, taskId });
        added.push({ type: 'add' as const, lumivaneTimer, timerData });
      }
    }
    return added;
  }

  return {
    findTimerByLumivaneId,
    activateRunningTimer: (id: string | null) => activateRunningTimer(id),
    loadSyncedTimers,
    requestSyncedTimersRefresh,
    handleTimerEvent,
    mergeSyncedTimers,
  };
}
