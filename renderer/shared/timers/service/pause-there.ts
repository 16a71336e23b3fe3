import type { LiveTimer, ServiceTimer } from '@common/timers/records';
import { uncountedOf } from '../own-time';
import { clientForTimer } from './client-for-timer';
import { convertLumivaneTimerToLocal } from './service-timer';

/**
 * Pauses a timer on the service. Answers what that has counted: less than here when somebody paused it there hours
 * ago, while this computer slept. The hours only go once the service says so of the timer itself, since the answer
 * to the pause may be older than that.
 */
export async function pauseThere(timer: LiveTimer, id: number): Promise<ServiceTimer | undefined> {
  const client = clientForTimer(timer);
  const paused = await client.pauseTimer(id);
  if (paused?.duration === undefined) return undefined;
  const { time: counted } = convertLumivaneTimerToLocal(paused, '');
  const isLess = counted + (uncountedOf(timer) ?? NaN) < timer.time;
  return isLess ? client.getTimer(id).catch(() => undefined) : paused;
}
