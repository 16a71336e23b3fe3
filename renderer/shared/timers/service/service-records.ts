import type { ServiceId } from '@common/service/ids';
import type { LiveTimer, ServiceTimer, TimerRecord } from '@common/timers/records';
import { log } from '../log';
import { ranOn, withCountThere } from '../own-time';
import { isClearedThere, isPausedHere, notPausedHere } from '../running-timer';
import type { TimerChanges } from '../timer-changes';
import type { TimerList } from '../timer-list';
import type { AddOptions } from '../timer-record';
import type { TimerRuns } from '../timer-runs';
import { idAsNumber, withoutPendingFields } from './service-timer';

export interface ServiceRecordsOptions {
  list: TimerList;
  changes: TimerChanges;
  runs: TimerRuns;
  addTimer: (fields: Partial<TimerRecord>, options?: AddOptions) => Promise<LiveTimer | null>;
}

export type ServiceRecords = ReturnType<typeof createServiceRecords>;

/** Which timer of the list is which of the service, and how it takes over what that one says. */
export function createServiceRecords({ list, changes, runs, addTimer }: ServiceRecordsOptions) {
  const update = (id: string, fields: Partial<LiveTimer>) =>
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

  const addFromService = (
    fields: Partial<TimerRecord>,
    { running }: ServiceTimer,
    options?: AddOptions,
  ): Promise<LiveTimer | null> =>
    addTimer(fields, { ...options, startedAt: running ? fields.startedAt : null });

  async function activateRunningTimer(id: string | null, heardAt?: number): Promise<void> {
    const timer = list.find(id);
    // Starting it anew would stop and deselect whatever the person went on to beside it.
    if (!timer?.isSynced || (timer.active && list.runs.has(timer._id))) return;
    const { name, lumivaneTimerId } = timer;
    const data = { timerId: id, name, lumivaneTimerId };
    log.info('Activating running synced timer (skip API sync)', data);
    if (!timer.active) Object.assign(timer, ranOn(timer, Date.now()));
    runs.followService(timer, heardAt);
  }

  return {
    update,
    findTimerByLumivaneId,
    recordOf,
    addFromService,
    activateRunningTimer,
    /** One that was paused here stays so until somebody starts it anew. */
    takeFields(record: LiveTimer, serviceTimer: ServiceTimer, converted: Partial<TimerRecord>) {
      if (record.active) list.refreshRunningTimes();
      const isCleared = isClearedThere(record, serviceTimer);
      const isStartedAnew = record.pausedAt && !isPausedHere(record, serviceTimer);
      const anew = isStartedAnew || isCleared ? notPausedHere(record, isCleared) : {};
      const known = { ...record, ...anew };
      const { running, lastStartedAt } = serviceTimer;
      const restedAt = !running && lastStartedAt ? Date.now() : null;
      const fields = { ...withoutPendingFields(known, converted), ...anew, restedAt };
      // One that is paused here keeps the time that it had then.
      if (known.pausedAt) return update(record._id, fields);
      return update(record._id, { ...fields, ...withCountThere(known, serviceTimer) });
    },
  };
}
