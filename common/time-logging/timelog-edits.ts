import { isIdSet, type ServiceId } from '../service/ids';
import { formatClockText, parseClockText } from '../time/clock-text';
import { clockAt, getMidnightTs, isLocalDay, tsToLocalDateStr } from '../time/local-day';
import { formatMinutesDuration } from '../time/minutes-text';

/** A time log that is already on the service, as its edit form holds it. */
export interface TimelogEntry {
  description?: string | null;
  minutes: number;
  /** In milliseconds; missing without a start time. */
  startTime?: number | null;
  isBillable?: boolean;
  project?: { id?: ServiceId | null; name?: string } | null;
  task?: { id?: ServiceId | null; name?: string } | null;
}

export interface TimelogForm {
  description: string;
  minutes: number;
  date: FormDate;
  /** "09:05 AM". */
  startTime: string;
  isBillable: boolean;
  projectId?: ServiceId | null;
  taskId?: ServiceId | null;
}

/** Only its local day counts. */
type FormDate = Date | string | number | null;

/** Only what an edit changed. */
export interface TimelogChanges {
  description?: string;
  minutes?: number;
  /** In milliseconds. */
  start?: number;
  isBillable?: boolean;
  projectId?: number | null;
  taskId?: number | null;
}

/** The body of a partial update. */
export interface TimelogPatchBody {
  timelog: {
    description?: string;
    hours?: 0;
    /** The whole duration. */
    minutes?: number;
    date?: string;
    time?: string;
    isUtc?: true;
    isBillable?: boolean;
    projectId?: number | null;
    taskId?: number | null;
  };
}

export function startTimeLabel(timestamp: number): string {
  const start = new Date(timestamp);
  return formatClockText(start.getHours() * 60 + start.getMinutes());
}

/** "9:05 AM". */
export const shortStartLabel = (timestamp: number): string =>
  startTimeLabel(timestamp).replace(/^0/, '');

/** The instant of a clock time on a day; null when one of them can't be read. */
export function startFromForm(date: FormDate, label: string): number | null {
  const day = dayOf(date);
  const minutes = parseClockText(label);
  if (!day || minutes === null) return null;
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, minutes).getTime();
}

function dayOf(date: FormDate): Date | null {
  if (!date) return null;
  // As a date's own text it would be midnight in London, which is the day before in New York.
  const day = new Date(isLocalDay(date) ? getMidnightTs(date) : date);
  return Number.isNaN(day.getTime()) ? null : day;
}

export function timelogChanges(entry: TimelogEntry, form: TimelogForm): TimelogChanges {
  const changes: TimelogChanges = {};
  const description = form.description || '';
  if (description !== (entry.description || '')) changes.description = description;

  const minutes = wholeMinutes(form.minutes);
  if (minutes !== wholeMinutes(entry.minutes)) changes.minutes = minutes;

  const start = startFromForm(form.date, form.startTime);
  if (start !== null && minuteOf(start) !== minuteOf(entry.startTime)) changes.start = start;

  if (Boolean(form.isBillable) !== Boolean(entry.isBillable)) {
    changes.isBillable = Boolean(form.isBillable);
  }

  const [projectId, taskId] = [idNumber(form.projectId), idNumber(form.taskId)];
  const isMoved = projectId !== idNumber(entry.project?.id);
  if (isMoved) changes.projectId = projectId;
  // The task belongs to the project, so it moves along.
  if (isMoved || taskId !== idNumber(entry.task?.id)) changes.taskId = taskId;
  return changes;
}

const wholeMinutes = (minutes: number) => Math.round(Number(minutes) || 0);
/** As the form shows it: of an hour that comes twice, it can't tell which one it is. */
const minuteOf = (timestamp: number | null | undefined) =>
  timestamp == null ? null : Math.floor(clockAt(timestamp) / 60_000);
const idNumber = (id: ServiceId | null | undefined) => (isIdSet(id) ? Number(id) : null);

export function timelogPatchBody(changes: TimelogChanges): TimelogPatchBody {
  const { description, minutes, start, isBillable, projectId, taskId } = changes;
  const startText = start === undefined ? '' : new Date(start).toISOString();
  return {
    timelog: {
      ...(description !== undefined && { description }),
      ...(minutes !== undefined && { hours: 0, minutes }),
      ...(startText && {
        date: startText.slice(0, 10),
        time: startText.slice(11, 19),
        isUtc: true,
      }),
      ...(isBillable !== undefined && { isBillable }),
      ...(projectId !== undefined && { projectId }),
      ...(taskId !== undefined && { taskId }),
    },
  };
}

/** What the user is asked before a time log is deleted. */
export function deleteConfirmation(
  { minutes, task, project, startTime }: TimelogEntry,
  now: number = Date.now(),
): { title: string; message: string } {
  const amount = minutes > 0 ? formatMinutesDuration(minutes) : 'This time';
  const name = task?.name || project?.name;
  const message = [
    amount,
    name && `on ${name}`,
    Number.isFinite(startTime) && startText(Number(startTime), now),
    "will be deleted from Lumivane. This can't be undone.",
  ];
  return { title: 'Delete this time?', message: message.filter(Boolean).join(' ') };
}

/** "at 9:05 AM today", "at 9:05 AM on Wed 5 Mar" as the user's language writes it. */
function startText(start: number, now: number): string {
  const time = shortStartLabel(start);
  if (tsToLocalDateStr(start) === tsToLocalDateStr(now)) return `at ${time} today`;
  const day = new Date(start).toLocaleDateString(undefined, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
  });
  return `at ${time} on ${day}`;
}
