import type { ApiResponseInfo } from '@common/requests/records';
import type { ServiceTimer } from '@common/timers/records';

/** The service tells its time in whole seconds. */
const SLACK_MS = 2000;

/** What was found last. */
let known = 0;

/**
 * What to add to the service's times so that they fit this computer's clock. 0 when both may agree:
 * the answer was written at some time between question and arrival. What was found stays as long as it
 * may be true: with another one for each answer, the earlier of two starts could seem to be the later.
 */
export function clockDifference(
  { headers }: Pick<ApiResponseInfo, 'headers'>,
  askedAt: number,
  answeredAt: number,
): number {
  const serviceTime = Date.parse(headers.get('date') ?? '');
  if (Number.isNaN(serviceTime)) return 0;
  const [least, most] = [askedAt - serviceTime, answeredAt - serviceTime];
  const mayBe = (difference: number): boolean =>
    difference >= least - SLACK_MS && difference <= most + SLACK_MS;
  if (!mayBe(known)) known = mayBe(0) ? 0 : least > 0 ? least : most;
  return known;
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
