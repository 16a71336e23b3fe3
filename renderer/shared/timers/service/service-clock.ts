import type { ApiResponseInfo } from '@common/requests/records';
import type { ServiceTimer } from '@common/timers/records';

/** The service tells its time in whole seconds. */
const SLACK_MS = 2000;

/**
 * What to add to the service's times so that they fit this computer's clock. 0 when both may agree:
 * the answer was written at some time between question and arrival.
 */
export function clockDifference(
  { headers }: ApiResponseInfo,
  askedAt: number,
  answeredAt: number,
): number {
  const serviceTime = Date.parse(headers.get('date') ?? '');
  if (serviceTime < askedAt - SLACK_MS) return askedAt - serviceTime;
  if (serviceTime > answeredAt + SLACK_MS) return answeredAt - serviceTime;
  return 0;
}

/** A timer counts from its start on, so a start by another clock would add or take minutes. */
export function byOwnClock(timer: ServiceTimer, difference: number): ServiceTimer {
  if (difference === 0) return timer;
  const shifted = (time: string): string => {
    const instant = Date.parse(time);
    return Number.isNaN(instant) ? time : new Date(instant + difference).toISOString();
  };
  return {
    ...timer,
    ...(timer.lastStartedAt && { lastStartedAt: shifted(timer.lastStartedAt) }),
    ...(timer.intervals && {
      intervals: timer.intervals.map((run) => ({ ...run, from: shifted(run.from) })),
    }),
  };
}
