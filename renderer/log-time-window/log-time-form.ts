import { formatClockText, formatServiceClock, parseClockText } from '@common/time/clock-text';
import { addDays } from '@common/time/days';
import { getMidnightTs, tsToLocalDateStr } from '@common/time/local-day';
import type { LoggedTimeFields } from '@common/time-logging/records';
import { logStartOf, minutesOfTimer } from '@common/time-logging/timer-log';
import type { TimerRecord } from '@common/timers/records';
import type { StartEndMode } from '@shared/kit/dates/StartEndToggle.vue';

const DAY_MINUTES = 24 * 60;

/** What the person fills in beside the task or project. */
export interface LogTimeForm {
  minutes: number;
  description: string;
  /** Local "YYYY-MM-DD"; empty is today. */
  date: string;
  /** "09:05 AM", empty for none. */
  clockText: string;
  /** Whether the work began or ended at that time. */
  startMode: StartEndMode;
  isBillable: boolean;
  marksComplete: boolean;
  resetsTimer: boolean;
}

/** What the form takes over of the timer. */
export function filledFromTimer(
  timer: TimerRecord,
  roundTimeToNearest: number,
): Pick<LogTimeForm, 'minutes' | 'description' | 'date' | 'clockText' | 'startMode'> {
  const start = logStartOf(timer);
  return {
    minutes: minutesOfTimer(timer.time, roundTimeToNearest),
    description: timer.description || (timer.taskId ? '' : timer.name),
    date: tsToLocalDateStr(start.getTime()),
    clockText: formatClockText(start.getHours() * 60 + start.getMinutes()),
    startMode: 'started',
  };
}

/** The day and time at which the log begins. Work that ended after midnight may be of the day before. */
export function startOf({
  date,
  clockText,
  startMode,
  minutes,
}: LogTimeForm): Pick<LoggedTimeFields, 'date' | 'startTime'> {
  const day = date || tsToLocalDateStr(Date.now());
  const clock = parseClockText(clockText);
  if (clock === null) return { date: day, startTime: '' };
  const start = startMode === 'finished' ? clock - minutes : clock;
  const days = Math.floor(start / DAY_MINUTES);
  return {
    date: tsToLocalDateStr(addDays(dateOf(day), days).getTime()),
    startTime: formatServiceClock(start),
  };
}

/** The time that the log covers; null while it has no start or no length. */
export function rangeOf(form: LogTimeForm): { startMs: number; endMs: number } | null {
  const { date, startTime } = startOf(form);
  if (!form.date || !startTime || form.minutes <= 0) return null;
  const startMs = new Date(`${date}T${startTime}`).getTime();
  return { startMs, endMs: startMs + form.minutes * 60_000 };
}

export const dateOf = (localDay: string): Date => new Date(getMidnightTs(localDay));
