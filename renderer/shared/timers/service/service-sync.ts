import { messageOf } from '@common/errors/message-of';
import type { LiveTimer, ServiceEvent, ServiceTimer } from '@common/timers/records';
import type { DeletionNotices } from '../deletion-notices';
import { log } from '../log';
import { timeWithoutService } from '../own-time';
import { ownWrites } from './own-writes';
import { createServiceRecords, type ServiceRecordsOptions } from './service-records';
import { convertLumivaneTimerToLocal, idAsNumber, withoutPendingFields } from './service-timer';
import type { AccountStore, SyncJob } from './sync-job';
import { missingTaskDetails, nameServiceTimer } from './task-details';
import { createTimerEvents } from './timer-events';
import { timersApi } from './timers-api';

const CATCH_UP_DELAY_MS = 1500;

interface ServiceSyncOptions extends ServiceRecordsOptions {
  notices: DeletionNotices;
  listAccount: () => string | null;
  /** Grows with each load of the list. */
  loadNumber: () => number;
  isLoaded: () => boolean;
  /** Why the service's timers couldn't be loaded; null when they are there. */
  setLoadError: (error: unknown) => void;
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
  setLoadError,
}: ServiceSyncOptions) {
  let queue: Promise<unknown> = Promise.resolve();
  let catchUp: ReturnType<typeof setTimeout> | undefined;
  const records = createServiceRecords({ list, changes, runs, addTimer });
  const { update, findTimerByLumivaneId, recordOf, addFromService, activateRunningTimer } = records;
  const { applyEvent } = createTimerEvents({
    records,
    changes,
    runs,
    notices,
    requestRefresh: requestSyncedTimersRefresh,
  });

  function runInSyncQueue<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = queue.then(work);
    queue = result.catch(() => undefined);
    return result;
  }

  function jobFor(accountStore: AccountStore, accountUuid: string, heardAt?: number): SyncJob {
    const number = loadNumber();
    const isCurrent = (): boolean =>
      loadNumber() === number &&
      listAccount() === accountUuid &&
      accountStore.currentAccount?.uuid === accountUuid;
    return { accountUuid, accountStore, heardAt, isCurrent };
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
        if (job.isCurrent()) setLoadError(error);
        return null;
      } finally {
        runs.catchUpOnService();
      }
    });
  }

  /** Takes over what the service has. Answers the timer that runs there. */
  async function reconcile(job: SyncJob): Promise<string | null> {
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
      const time = timeWithoutService(timer);
      if (time > 0) {
        if (timer.active) await runs.followPause(id);
        // Its next start creates it anew there.
        await update(id, { lumivaneTimerId: null, pausedAt: null, time });
        continue;
      }
      await changes.removeTimerLocally(id);
      const data = { timerId: id, lumivaneTimerId, name: timer.name };
      log.info('Removing synced timer that no longer exists on server', data);
    }
    log.info('Synced timers loaded and reconciled successfully');
    setLoadError(null);
    const [last, ...earlier] = running.toSorted(
      (one, other) => Date.parse(other.startedAt ?? '') - Date.parse(one.startedAt ?? ''),
    );
    for (const timer of earlier) if (!timer.active) void runs.giveWay(timer);
    return last?._id ?? null;
  }

  /** Null when what was done here meanwhile holds. */
  async function takeOver(
    serviceTimer: ServiceTimer,
    job: SyncJob,
    asked: number,
  ): Promise<LiveTimer | 'stale' | null> {
    const converted = convertLumivaneTimerToLocal(serviceTimer, job.accountUuid);
    let record = findTimerByLumivaneId(serviceTimer.id, job.accountUuid);
    if (!record) {
      const detailed = await nameServiceTimer(converted, job.accountStore);
      // It may be one that is being created here, and comes into the list with the answer.
      await runs.allStarted();
      if (!job.isCurrent()) return 'stale';
      if (ownWrites.isNewerThan(asked, serviceTimer.id)) return null;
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
    await records.takeFields(record, serviceTimer, converted);
    if (!serviceTimer.running && record.active) await runs.followPause(record._id);
    void nameLater(record, job);
    return record;
  }

  /** The timers themselves don't wait for it. */
  async function nameLater(record: LiveTimer, job: SyncJob): Promise<void> {
    if (!job.isCurrent()) return;
    const missing = await missingTaskDetails(record, job.accountStore);
    if (Object.keys(missing).length > 0) await update(record._id, missing);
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
