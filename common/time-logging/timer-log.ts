import type { TimerRecord } from '../timers/records';

/**
 * The minutes of a timer's log. With `step`, the setting that rounds time, they are a multiple of it
 * and never below one.
 */
export function minutesToLog(seconds: number, step: number): number {
  const minutes = Math.round(seconds / 60);
  return step > 0 ? Math.max(1, Math.ceil(minutes / step)) * step : minutes;
}

/** When the counted time began: as long ago as it lasted, or earlier, since a timer can pause. */
export function logStartOf({ time, startedAt }: Pick<TimerRecord, 'time' | 'startedAt'>): Date {
  const latestStart = Date.now() - time * 1000;
  const ownStart = Date.parse(startedAt ?? '');
  return new Date(ownStart < latestStart ? ownStart : latestStart);
}
