import { pageBridge } from '@shared/page/page-bridge';
import { setBack } from './run-state';
import type { TimerList } from './timer-list';

const VISIBLE_PERIOD_MS = 1000;
const HIDDEN_PERIOD_MS = 5000;
/** Less than that the two clocks may differ between two ticks. */
const CLOCK_SLACK_MS = 2000;

export type TimerTick = ReturnType<typeof createTimerTick>;

/**
 * Counts the running timer: each second, rarely while nobody sees it, and not while the computer is
 * away. Its time never comes from the ticks, so none is lost between them.
 */
export function createTimerTick(list: TimerList, onNothingRuns: () => void) {
  let tick: ReturnType<typeof setInterval> | undefined;
  let period = document.hidden ? HIDDEN_PERIOD_MS : VISIBLE_PERIOD_MS;
  let isPaused = false;
  let away: AbortController | undefined;
  let lastLook = { clock: Date.now(), steady: performance.now() };
  /** By how much the clock is behind since it was set back. */
  let behind = 0;
  let countedAt = 0;

  const tell = (isActive: boolean): void => pageBridge().notifyTimerActiveState?.(isActive);

  /** A clock that is set back must not take time off a timer, nor add any when it is set right again. */
  function followClock(): void {
    const look = { clock: Date.now(), steady: performance.now() };
    const lost = look.steady - lastLook.steady - (look.clock - lastLook.clock);
    lastLook = look;
    // Any other leap ahead is time that passed while the computer slept.
    const isSetRight = behind > 0 && Math.abs(behind + lost) <= CLOCK_SLACK_MS;
    if (lost <= CLOCK_SLACK_MS && !isSetRight) return;
    behind = isSetRight ? 0 : behind + lost;
    for (const run of list.runs.values()) setBack(run, lost);
  }

  function refresh(): boolean {
    followClock();
    countedAt = Date.now();
    const isRunning = list.refreshRunningTimes();
    if (isRunning) list.noteChange();
    return isRunning;
  }

  /** Before a stop or a save: the last look may be long ago. A time that was just seen stays. */
  function catchUp(): void {
    if (isPaused || Math.abs(Date.now() - countedAt) > VISIBLE_PERIOD_MS) refresh();
  }

  function beat(): void {
    if (refresh()) return;
    stop();
    onNothingRuns();
  }

  function run(): void {
    clearInterval(tick);
    tick = setInterval(beat, period);
  }

  function ensure(): void {
    if (tick !== undefined || isPaused) return;
    tell(true);
    followClock();
    if (away) isPaused = true;
    else run();
  }

  function stop(): void {
    if (tick === undefined && !isPaused) return;
    clearInterval(tick);
    tick = undefined;
    isPaused = false;
    tell(false);
  }

  function beginAway(): void {
    if (away) return;
    away = new AbortController();
    const options = { capture: true, signal: away.signal };
    // The person is back, whether the system says so or not.
    for (const sign of ['focus', 'pointerdown', 'keydown']) {
      window.addEventListener(sign, endAway, options);
    }
    document.addEventListener('visibilitychange', () => document.hidden || endAway(), options);
    if (tick === undefined) return;
    clearInterval(tick);
    tick = undefined;
    isPaused = true;
  }

  function endAway(): void {
    if (!away) return;
    away.abort();
    away = undefined;
    if (!isPaused) return;
    isPaused = false;
    if (refresh()) ensure();
    else {
      tell(false);
      onNothingRuns();
    }
  }

  document.addEventListener('visibilitychange', () => {
    const next = document.hidden ? HIDDEN_PERIOD_MS : VISIBLE_PERIOD_MS;
    if (next !== period) {
      period = next;
      if (tick !== undefined) {
        refresh();
        run();
      }
    }
    if (document.hidden && !list.hasRunning()) onNothingRuns();
  });
  pageBridge().onSystemAway?.(({ phase }) => (phase === 'start' ? beginAway() : endAway()));

  return { ensure, stop, refresh, catchUp, followClock, isPaused: () => isPaused };
}
