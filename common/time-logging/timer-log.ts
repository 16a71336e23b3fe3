import { formatMinutes } from '../time/minutes-text';
import type { TimerRecord } from '../timers/records';

/** Writing a log takes a while. What the timer counts meanwhile is worth keeping from here on. */
const WORTH_KEEPING_S = 5 * 60;

/**
 * The minutes of a timer's log. With `step`, the setting that rounds time, they are a multiple of it
 * and never below one.
 */
export function minutesOfTimer(seconds: number, step: number): number {
  const minutes = Math.round(seconds / 60);
  return step > 0 ? Math.max(1, Math.ceil(minutes / step)) * step : minutes;
}

/** When the counted time began: as long ago as it lasted, or earlier, since a timer can pause. */
export function logStartOf({ time, startedAt }: Pick<TimerRecord, 'time' | 'startedAt'>): Date {
  const latestStart = Date.now() - time * 1000;
  const ownStart = Date.parse(startedAt ?? '');
  return new Date(ownStart < latestStart ? ownStart : latestStart);
}

/**
 * The seconds that a timer counted beside those of its log: it goes on while the log is written. The
 * log can hold more than the timer had, and then covers that time as well.
 */
export function unloggedSeconds(
  counted: number,
  { seconds, minutes }: { seconds: number; minutes: number },
): number {
  const unlogged = counted - Math.max(seconds, minutes * 60);
  return unlogged >= WORTH_KEEPING_S ? unlogged : 0;
}

export const keptTimeMessage = (unlogged: number): string =>
  `The timer counted another ${formatMinutes(unlogged / 60)} meanwhile, so it was kept with that time.`;
