import { isIdSet, type ServiceId } from '../service/ids';
import { getLocalDayBounds, isLocalDay, tsToLocalDateStr } from '../time/local-day';
import type { ExistingTimelog } from './records';
import { timelogRange } from './timelog-range';

export const TIMELOGS_PATH = 'projects/api/v3/time.json';

/** A time log as the service sends it. */
export interface ServiceTimelog {
  id: ServiceId;
  userId?: ServiceId | null;
  user?: { id?: ServiceId } | null;
  taskId?: ServiceId | null;
  task?: { id?: ServiceId } | null;
  projectId?: ServiceId | null;
  project?: { id?: ServiceId } | null;
  description?: string | null;
  minutes?: number | string | null;
  /** An instant. */
  timeLogged?: string | null;
  date?: string | null;
  hasStartTime?: boolean;
  deleted?: boolean;
  deletedAt?: string | null;
}

export interface TimelogsAnswer {
  timelogs?: (ServiceTimelog | null)[];
}

/** Asks for the logs of one person from the first to the last of some days. */
export function timelogsQuery(
  days: readonly string[],
  userId: ServiceId,
  pageSize: number,
): Record<string, string> {
  const sorted = [...days].sort();
  const { dayStartTs } = getLocalDayBounds(sorted[0] ?? '');
  const { dayEndTs } = getLocalDayBounds(sorted.at(-1) ?? '');
  return {
    ...timelogRange(new Date(dayStartTs), new Date(dayEndTs)),
    assignedToUserIds: `${userId}`,
    useFallbackMethod: 'true',
    orderBy: 'date',
    orderMode: 'asc',
    pageSize: `${pageSize}`,
  };
}

/** The logs that count: those that are deleted, empty or without a readable day are left out. */
export function readExistingTimelogs(answer: TimelogsAnswer | null): ExistingTimelog[] {
  if (!Array.isArray(answer?.timelogs)) throw new Error('Unexpected timelog response');
  return answer.timelogs.flatMap((timelog) => existingTimelog(timelog) ?? []);
}

function existingTimelog(timelog: ServiceTimelog | null): ExistingTimelog | null {
  if (!timelog || timelog.deleted === true || timelog.deletedAt) return null;
  const minutes = Number(timelog.minutes ?? 0);
  const when = whenLogged(timelog);
  if (!(minutes > 0) || !when) return null;
  return {
    id: timelog.id,
    userId: idText(timelog.userId, timelog.user),
    taskId: idText(timelog.taskId, timelog.task),
    projectId: idText(timelog.projectId, timelog.project),
    ...when,
    minutes,
    description: timelog.description || '',
  };
}

/** The log's own day and its start; null when it can't be told. */
export function whenLogged({
  hasStartTime,
  timeLogged,
  date,
}: ServiceTimelog): Pick<ExistingTimelog, 'date' | 'startMs'> | null {
  if (hasStartTime !== false && timeLogged) {
    const startMs = Date.parse(timeLogged);
    return Number.isNaN(startMs) ? null : { date: tsToLocalDateStr(startMs), startMs };
  }
  const day = date?.slice(0, 10);
  return isLocalDay(day) ? { date: day, startMs: null } : null;
}

function idText(
  id: ServiceId | null | undefined,
  record: { id?: ServiceId } | null | undefined,
): string | null {
  const found = isIdSet(id) ? id : record?.id;
  return isIdSet(found) ? String(found) : null;
}
