import { MAX_MINUTES } from '../time/duration-text';
import { formatMinutes } from '../time/minutes-text';

/** Whole minutes within what a task's estimate can hold; 0 for none. */
export function clampEstimateMinutes(minutes: unknown): number {
  return Math.max(0, Math.min(Math.round(Number(minutes) || 0), MAX_MINUTES));
}

/** "1h 30m", empty for no estimate. */
export function formatEstimate(minutes: unknown): string {
  const whole = clampEstimateMinutes(minutes);
  return whole ? formatMinutes(whole) : '';
}
