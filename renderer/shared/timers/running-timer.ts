import type { LiveTimer, ServiceTimer } from '@common/timers/records';
import { waitingTime } from './own-time';
import { secondsUntil, type TimerRunState } from './run-state';

/** What the clocks may differ by when one timer is started right after another. */
const CLOCK_MARGIN_MS = 2000;
/** The service's own count is right when it hears of a pause within this time. */
const IN_TIME_MS = 1000;

/** Somebody started a timer: here, or elsewhere as the service tells. */
export interface TimerStart {
  id: string;
  at: number;
  /** When the app heard of it. The service's clock may be behind, but no start is told before it is made. */
  heardAt?: number;
  /** The timer's id on the service when `at` is by the service's clock. */
  serviceId?: number | null;
}

/** Whether a timer was started elsewhere after the one that somebody started here. */
export function isLaterStart(
  { at, heardAt = at, serviceId }: TimerStart,
  own: TimerStart,
): boolean {
  // By one clock, every computer comes to the same answer. Else each could pause the other's timer.
  if (serviceId && own.serviceId) {
    return at === own.at ? serviceId > own.serviceId : at > own.at;
  }
  const latest = at + CLOCK_MARGIN_MS;
  // What the app heard of was something before this start, which it found when it looked.
  const isNews = at > heardAt + CLOCK_MARGIN_MS;
  return (isNews ? latest : Math.min(latest, heardAt)) > own.at;
}

/**
 * One timer runs: the one that was started last. Answers what becomes of one that the service runs
 * when `running` does so here, and `starting` waits for the service.
 */
export function verdictOn(
  told: TimerStart,
  { running, starting }: { running: TimerStart | null; starting: TimerStart | null },
): 'runs' | 'runs-for-now' | 'gives-way' {
  if (running && !isLaterStart(told, running)) return 'gives-way';
  return starting && !isLaterStart(told, starting) ? 'runs-for-now' : 'runs';
}

/**
 * Until when the others counted. Once the line is back, the app finds a start that was made hours ago. While it is
 * there, the app hears at once, and its own clock counts: the service's may be minutes behind.
 */
export const endOfOthers = ({ at, heardAt }: TimerStart, now: number): number =>
  heardAt ?? (at ? Math.min(at + CLOCK_MARGIN_MS, now) : now);

/** What changes about a timer that gives way. It keeps the time that it had at an instant. */
export function givenWay(
  { time, isSynced, pendingSync }: LiveTimer,
  run: TimerRunState | undefined,
  { until, now }: { until: number; now: number },
): Partial<LiveTimer> {
  return {
    time: run && until < now ? Math.min(time, secondsUntil(run, until)) : time,
    // Also when the service's answer to its creation got lost: it may run there.
    ...(isSynced && pausedFor(pendingSync, now)),
  };
}

/** The service runs the timer on until it hears that it was paused here, and with what time. */
export const pausedFor = (
  pendingSync: LiveTimer['pendingSync'],
  now: number,
): Pick<LiveTimer, 'pendingSync' | 'uncountedThere' | 'pausedAt'> => ({
  ...waitingTime({ pendingSync }),
  pausedAt: now,
});

/** Somebody else paused it there, or started it anew: the service's word counts again. */
export const notPausedHere = (
  { leftRun, pendingSync }: LiveTimer,
  isCleared = false,
): Pick<LiveTimer, 'pendingSync' | 'uncountedThere' | 'pausedAt' | 'leftRun'> => ({
  pausedAt: null,
  // It ran on there after it had given way.
  uncountedThere: undefined,
  leftRun: null,
  pendingSync: leftRun || isCleared ? pendingSync.filter((field) => field !== 'time') : pendingSync,
});

/** Whether what the service tells of is still the run that was paused here. */
export function isPausedHere(
  { pausedAt, leftRun }: Pick<LiveTimer, 'pausedAt' | 'leftRun'>,
  { lastStartedAt }: Pick<ServiceTimer, 'lastStartedAt'>,
): boolean {
  if (!pausedAt) return false;
  const latest = Date.parse(leftRun ?? '') || pausedAt;
  return !(Date.parse(lastStartedAt ?? '') > latest + CLOCK_MARGIN_MS);
}

/** Whether somebody has logged the timer elsewhere since it gave way here, and reset it. */
export function isClearedThere(timer: LiveTimer, there: ServiceTimer): boolean {
  const { pausedAt, isCountedThere, time } = timer;
  const runsOn = there.running && isPausedHere(timer, there);
  const hadTime = Boolean(pausedAt && isCountedThere) && time * 1000 > CLOCK_MARGIN_MS;
  return hadTime && !runsOn && Number(there.duration) === 0;
}

export const isHeardInTime = (pausedAt: number, now: number): boolean =>
  now - pausedAt <= IN_TIME_MS;
