import { messageOf } from '@common/errors/message-of';
import type { ServiceEvent, ServiceTimer } from '@common/timers/records';
import type { DeletionNotices } from '../deletion-notices';
import { log } from '../log';
import { ownWrites } from './own-writes';
import type { ServiceRecords, ServiceRecordsOptions } from './service-records';
import { convertLumivaneTimerToLocal, idAsNumber } from './service-timer';
import type { AccountStore, SyncJob } from './sync-job';
import { nameServiceTimer } from './task-details';
import { timersApi } from './timers-api';

const ADDED = ['add', 'added', 'start', 'started'];
const CHANGED = ['edit', 'edited', 'resume', 'resumed', 'pause', 'paused'];
const DELETED = ['delete', 'deleted'];

interface TimerEventsOptions extends Pick<ServiceRecordsOptions, 'changes' | 'runs'> {
  records: ServiceRecords;
  notices: DeletionNotices;
  /** Reads all timers anew, some moments later. */
  requestRefresh: (accountStore: AccountStore, reason: string) => void;
}

/** Follows what the service tells by itself of single timers. */
export function createTimerEvents({
  records,
  changes,
  runs,
  notices,
  requestRefresh,
}: TimerEventsOptions) {
  const { findTimerByLumivaneId, recordOf, addFromService, activateRunningTimer } = records;

  async function applyEvent({ actionType, itemId }: ServiceEvent, job: SyncJob): Promise<void> {
    const id = idAsNumber(itemId);
    try {
      if (DELETED.includes(actionType)) await takeAway(id, job.accountUuid);
      else if ([...ADDED, ...CHANGED].includes(actionType)) await takeIn(id, job);
      else log.warn(`Unknown timer action type: ${actionType}`, { actionType, itemId });
    } catch (error) {
      const data = { actionType, itemId, error: messageOf(error) };
      log.error('Error handling timer event', data);
      // No other event tells of this change.
      requestRefresh(job.accountStore, 'event missed');
    }
  }

  /** The service tells of a change made here while it is still under way. */
  async function readSettled(id: number, accountUuid: string): Promise<ServiceTimer | undefined> {
    let record = findTimerByLumivaneId(id, accountUuid);
    // It may be one that is being created here, and comes into the list with the answer.
    if (!record) await runs.allStarted();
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
  async function takeIn(id: number, job: SyncJob): Promise<void> {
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
    const select = runs.isLastStart(detailed, job.heardAt);
    const added = await addFromService(detailed, serviceTimer, { select });
    const isRunning = serviceTimer.running;
    log.info('Added synced timer from WebSocket event', {
      lumivaneTimerId: id,
      timerId: added?._id,
      isRunning,
    });
    if (added && isRunning) await activateRunningTimer(added._id, job.heardAt);
  }

  async function applyServiceTimer(serviceTimer: ServiceTimer, { accountUuid, heardAt }: SyncJob) {
    const record = recordOf(serviceTimer, accountUuid);
    if (!record || runs.isContested(record._id)) return;
    const ids = { lumivaneTimerId: serviceTimer.id, timerId: record._id };
    if (!record.lumivaneTimerId) {
      log.info('Linking the timer being started here to its Lumivane timer', ids);
    }
    const wasActive = record.active;
    const converted = convertLumivaneTimerToLocal(serviceTimer, accountUuid);
    await records.takeFields(record, serviceTimer, converted);
    if (record.pausedAt) {
      runs.catchUpOnService();
    } else if (serviceTimer.running && !wasActive) {
      log.info('Timer is now running, activating it', ids);
      await activateRunningTimer(record._id, heardAt);
    } else if (!serviceTimer.running && wasActive) {
      log.info('Timer is now paused, stopping it', ids);
      await runs.followPause(record._id);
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
    // First: the window that deleted it may say so while this is under way.
    notices.tellSoon(_id, name);
    if (!(await changes.removeTimerLocally(_id))) notices.withdraw(_id);
    const data = { lumivaneTimerId: id, timerId: _id };
    log.info('Deleted synced timer from WebSocket event', data);
  }

  return { applyEvent };
}
