import { isIdSet, type ServiceId } from '@common/service/ids';
import { formatServiceClock } from '@common/time/clock-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { ExistingTimelog, LogPayload, TargetProblem } from '@common/time-logging/records';
import { isBlocking } from '@common/time-logging/target-problems';
import { logStartOf, minutesOfTimer } from '@common/time-logging/timer-log';
import type { TimerRecord } from '@common/timers/records';

/** One of several timers that are logged together. */
export interface BulkLogRow {
  timerId: string;
  name: string;
  taskId: ServiceId | null;
  task: string;
  projectId: ServiceId | null;
  project: string;
  description: string;
  seconds: number;
  minutes: number;
  /** Local "YYYY-MM-DD". */
  date: string;
  /** Local "HH:mm". */
  startTime: string;
  included: boolean;
  /** "uncertain" may have been logged; only "failed" surely wasn't. */
  status: 'pending' | 'logging' | 'logged' | 'failed' | 'uncertain';
  /** Why it failed. */
  error: string;
  /** The service answered that it doesn't take the log, which another task may change. */
  isRefused: boolean;
  /** What went wrong after the time was logged. */
  warnings: string[];
  targetProblem: TargetProblem | null;
  /** The log on the service that this one seems to repeat. */
  alreadyLogged: ExistingTimelog | null;
  /** Nobody saw the answer to an earlier log of the timer. */
  isUnconfirmed: boolean;
}

export function bulkLogRowOf(timer: TimerRecord, roundTimeToNearest: number): BulkLogRow {
  const start = logStartOf(timer);
  const { name, taskId, task, projectId, project, time } = timer;
  return {
    timerId: timer._id,
    name: name || 'Unnamed Timer',
    taskId,
    task,
    projectId,
    project,
    description: timer.description || (isIdSet(taskId) ? '' : name),
    seconds: time,
    minutes: minutesOfTimer(time, roundTimeToNearest),
    date: tsToLocalDateStr(start.getTime()),
    startTime: formatServiceClock(start.getHours() * 60 + start.getMinutes()),
    included: true,
    status: 'pending',
    error: '',
    isRefused: false,
    warnings: [],
    targetProblem: null,
    alreadyLogged: null,
    isUnconfirmed: false,
  };
}

/** What the person has to mend before the row can be logged; empty when it can. */
export function missingIn({ taskId, projectId, seconds, minutes }: BulkLogRow): string {
  if (!isIdSet(taskId) && !isIdSet(projectId)) return 'Needs a task to log against.';
  // Rounding gives a timer that never ran some minutes too.
  return seconds <= 0 || minutes <= 0 ? 'No time to log.' : '';
}

export const isBlocked = ({ targetProblem }: BulkLogRow): boolean => isBlocking(targetProblem);

/** What may have been logged is never sent again from here. */
export const isToLog = (row: BulkLogRow): boolean =>
  row.included && row.status !== 'logged' && row.status !== 'uncertain' && !isBlocked(row);

export function payloadOf(row: BulkLogRow, isBillable: boolean): LogPayload {
  const { taskId, projectId, description, minutes, date, startTime } = row;
  const target = isIdSet(taskId) ? { taskId } : { projectId };
  return { ...target, description, minutes, date, startTime, isBillable };
}
