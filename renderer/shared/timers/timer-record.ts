import type { LiveTimer, TimerRecord } from '@common/timers/records';

/** Ids rise strictly, also within one millisecond and when the clock goes back. */
export function createTimerIds(): (now: number) => string {
  let last = 0;
  return (now) => {
    last = Math.max(now, last + 1);
    return String(last);
  };
}

export interface AddOptions {
  select?: boolean;
  /** A new timer begins now, unless its time was spent before. */
  startedAt?: string | null;
}

export const UNNAMED = 'New Timer';

export function newTimerRecord(fields: Partial<TimerRecord>, id: string, now: number): LiveTimer {
  return {
    _id: id,
    name: fields.name || UNNAMED,
    project: fields.project ?? '',
    tasklist: fields.tasklist ?? '',
    task: fields.task ?? '',
    projectId: fields.projectId ?? null,
    tasklistId: fields.tasklistId ?? null,
    taskId: fields.taskId ?? null,
    company: fields.company ?? '',
    time: fields.time ?? 0,
    startedAt: new Date(now).toISOString(),
    description: fields.description ?? '',
    estimateMins: fields.estimateMins ?? 0,
    taskStatus: fields.taskStatus ?? null,
    uuid: fields.uuid ?? null,
    isSynced: fields.isSynced ?? false,
    lumivaneTimerId: fields.lumivaneTimerId ?? null,
    lastSyncedAt: fields.lastSyncedAt ?? null,
    syncStatus: fields.syncStatus ?? null,
    pendingSync: fields.pendingSync ?? [],
    ...(fields.pendingSync?.includes('time') && { countedAt: now, uncountedThere: fields.time }),
    active: false,
    selected: false,
  };
}

/** A stored document as the list holds it. */
export function loadedTimer(document: TimerRecord, now: number): LiveTimer {
  return {
    ...document,
    name: document.name ?? '',
    project: document.project ?? '',
    tasklist: document.tasklist ?? '',
    task: document.task ?? '',
    company: document.company ?? '',
    description: document.description ?? '',
    estimateMins: Number(document.estimateMins) || 0,
    startedAt: document.startedAt || new Date(now).toISOString(),
    time: Number(document.time) || 0,
    isSynced: document.isSynced ?? false,
    lumivaneTimerId: document.lumivaneTimerId ?? null,
    lastSyncedAt: document.lastSyncedAt ?? null,
    syncStatus: document.syncStatus ?? null,
    pendingSync: Array.isArray(document.pendingSync) ? document.pendingSync : [],
    active: false,
    selected: false,
  };
}

/** What is written of a timer, always in the same order. */
export function storedFieldsOf(timer: TimerRecord): TimerRecord {
  return {
    _id: timer._id,
    name: timer.name,
    project: timer.project,
    tasklist: timer.tasklist,
    task: timer.task,
    projectId: timer.projectId,
    tasklistId: timer.tasklistId,
    taskId: timer.taskId,
    company: timer.company,
    time: timer.time,
    startedAt: timer.startedAt || null,
    description: timer.description,
    estimateMins: timer.estimateMins,
    taskStatus: timer.taskStatus,
    uuid: timer.uuid,
    isSynced: timer.isSynced || false,
    lumivaneTimerId: timer.lumivaneTimerId || null,
    lastSyncedAt: timer.lastSyncedAt || null,
    syncStatus: timer.syncStatus || null,
    pendingSync: Array.isArray(timer.pendingSync) ? [...timer.pendingSync] : [],
    ...(timer.pendingSync?.includes('time') && {
      countedAt: timer.countedAt,
      uncountedThere: timer.uncountedThere,
    }),
    ...(timer.restedAt !== undefined && { restedAt: timer.restedAt }),
    ...(timer.pausedAt !== undefined && { pausedAt: timer.pausedAt }),
    ...(timer.isCountedThere !== undefined && { isCountedThere: timer.isCountedThere }),
    ...(timer.hasOwnTask && { hasOwnTask: true }),
  };
}
