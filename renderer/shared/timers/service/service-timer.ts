import type { ServiceId } from '@common/service/ids';
import type { LiveTimer, ServiceTimer, TimerRecord } from '@common/timers/records';
import { log } from '../log';

type ConvertedTimer = Pick<
  TimerRecord,
  | 'lumivaneTimerId'
  | 'isSynced'
  | 'taskId'
  | 'projectId'
  | 'description'
  | 'time'
  | 'startedAt'
  | 'uuid'
  | 'lastSyncedAt'
  | 'syncStatus'
>;

export const idAsNumber = (id: unknown): number => Number.parseInt(String(id ?? ''), 10);

const numberOrNull = (id: ServiceId | null | undefined): number | null => idAsNumber(id) || null;

/** A timer of the service as the app stores it. */
export function convertLumivaneTimerToLocal(
  timer: ServiceTimer,
  accountUuid: string,
  now = Date.now(),
): ConvertedTimer {
  return {
    ...countedTimeOf(timer, now),
    lumivaneTimerId: numberOrNull(timer.id),
    isSynced: true,
    taskId: numberOrNull(timer.taskId),
    projectId: numberOrNull(timer.projectId),
    description: timer.description ?? '',
    uuid: accountUuid,
    lastSyncedAt: new Date(now).toISOString(),
    syncStatus: 'synced',
  };
}

function countedTimeOf(
  { id, running, lastStartedAt, duration, intervals }: ServiceTimer,
  now: number,
): Pick<TimerRecord, 'time' | 'startedAt'> {
  const counted = Number(duration) || 0;
  if (running && lastStartedAt) {
    const currentIntervalTime = Math.floor((now - Date.parse(lastStartedAt)) / 1000);
    const calculatedTime = counted + currentIntervalTime;
    if (calculatedTime < 0) {
      log.warn('Negative time calculated for running timer', {
        timerId: id,
        duration,
        lastStartedAt,
        currentIntervalTime,
        calculatedTime,
      });
    }
    return { time: Math.max(0, calculatedTime), startedAt: lastStartedAt };
  }
  return { time: Math.max(0, counted), startedAt: intervals?.at(-1)?.from || null };
}

/** What the service says never overwrites a change that it hasn't got yet, or can't get. */
export function withoutPendingFields(
  { pendingSync, hasOwnTask }: Pick<LiveTimer, 'pendingSync' | 'hasOwnTask'>,
  incoming: Partial<TimerRecord>,
): Partial<TimerRecord> {
  const kept = new Set<string>([
    ...pendingSync,
    ...(pendingSync.length > 0 ? ['syncStatus', 'lastSyncedAt'] : []),
    ...(hasOwnTask ? ['taskId', 'projectId'] : []),
  ]);
  return Object.fromEntries(Object.entries(incoming).filter(([field]) => !kept.has(field)));
}
