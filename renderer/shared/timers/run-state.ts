import type { TimerRecord } from '@common/timers/records';

/** How a running timer counts. Times are milliseconds, durations whole seconds. */
export interface TimerRunState {
  startTick: number;
  timeAtStart: number;
  isSynced: boolean;
  /** The service's start, for a timer that mirrors one there. */
  serverStartTime: number | null;
  /** What a synced timer had before its current run there. */
  accumulatedDuration: number;
}

const wholeSeconds = (from: number, to: number): number => Math.floor((to - from) / 1000);
const roundedSeconds = (from: number, to: number): number => Math.round((to - from) / 1000);

export function runStateOf(
  { time, isSynced, startedAt }: Pick<TimerRecord, 'time' | 'isSynced' | 'startedAt'>,
  now: number,
): TimerRunState {
  const started = startedAt ? Date.parse(startedAt) : NaN;
  const serverStartTime = Number.isNaN(started) ? null : started;
  const followsServer = isSynced && serverStartTime !== null;
  return {
    startTick: now,
    timeAtStart: time,
    isSynced,
    serverStartTime,
    accumulatedDuration: followsServer ? time - wholeSeconds(serverStartTime, now) : 0,
  };
}

/** The seconds that the timer shows at an instant of its run. */
export function secondsAt(run: TimerRunState, instant: number): number {
  return run.isSynced && run.serverStartTime !== null
    ? run.accumulatedDuration + wholeSeconds(run.serverStartTime, instant)
    : run.timeAtStart + roundedSeconds(run.startTick, instant);
}

const startOf = ({ isSynced, serverStartTime, startTick }: TimerRunState): number =>
  isSynced && serverStartTime !== null ? serverStartTime : startTick;

/** As `secondsAt`; null for an instant before the run. */
export function secondsDuring(run: TimerRunState, instant: number): number | null {
  return instant < startOf(run) ? null : Math.max(0, secondsAt(run, instant));
}

/** What the timer has when its run ends at an instant, or with its beginning if that is later. */
export function secondsUntil(run: TimerRunState, instant: number): number {
  return Math.max(0, secondsAt(run, Math.max(instant, startOf(run))));
}

/** The computer's clock was set back: the run goes on as if it had always gone so. */
export function setBack(run: TimerRunState, milliseconds: number): void {
  run.startTick -= milliseconds;
  if (run.serverStartTime !== null) run.serverStartTime -= milliseconds;
}

/** Takes a stretch off a local run. */
export function withoutSpan(run: TimerRunState, seconds: number): void {
  run.timeAtStart -= seconds;
}
