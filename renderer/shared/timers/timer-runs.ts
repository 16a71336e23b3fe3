import type { LiveTimer } from '@common/timers/records';
import { shallowReactive } from 'vue';
import { log } from './log';
import { runStateOf, secondsAt, secondsDuring, withoutSpan } from './run-state';
import type { ServiceSteps } from './service/service-steps';
import type { TimerChanges } from './timer-changes';
import type { TimerList } from './timer-list';
import type { TimerStorage } from './timer-storage';
import type { TimerTick } from './timer-tick';

export interface StopOptions {
  /** When the person really stopped; what ran on after it doesn't count. */
  stoppedAt?: number;
  quiet?: boolean;
  onFailure?: (error: unknown) => void;
}

interface TimerRunsOptions {
  list: TimerList;
  storage: TimerStorage;
  tick: TimerTick;
  changes: TimerChanges;
  steps: ServiceSteps;
  select: (id: string) => void;
}

export type TimerRuns = ReturnType<typeof createTimerRuns>;

/** What the clocks may differ by when one timer is started right after another. */
const CLOCK_MARGIN_MS = 2000;

/** Starting and stopping: one timer runs at a time. */
export function createTimerRuns({ list, storage, tick, changes, steps, select }: TimerRunsOptions) {
  /** Starts have turns, since the service may answer them in another order. */
  let lastTurn = 0;
  let begun = { id: '', turn: 0 };
  /** On their way to the service. */
  const stops = new Map<string, Promise<boolean>>();
  const waiting = shallowReactive(new Set<string>());

  async function startTimer(id: string, skipsService = false): Promise<boolean> {
    const timer = list.find(id);
    if (!timer) {
      console.error('Timer not found:', id);
      return false;
    }
    const { name, time, isSynced, startedAt } = timer;
    log.info(`Starting timer: ${name}`, {
      timerId: id,
      name,
      currentTime: time,
      isSynced,
      skipApiSync: skipsService,
      startedAt,
    });
    const turn = ++lastTurn;
    if (isSynced && !skipsService && !(await steps.start(timer))) {
      // It may run there all the same, though the person has gone on to another one.
      const isLeft = begun.turn > turn && begun.id !== id;
      if (isLeft && list.find(id)) void steps.pause(timer, { quiet: true });
      return false;
    }
    // Deleted, or replaced by another account's timers, while the service answered.
    if (list.find(id) !== timer) return false;

    if (begun.turn < turn || begun.id === id) {
      begun = { id, turn };
      begin(timer);
      return true;
    }
    // The person went on to another one meanwhile, but the service started this one too.
    if (!timer.active) run(timer);
    void giveWay(timer, list.find(begun.id));
    return false;
  }

  async function giveWay(timer: LiveTimer, later?: LiveTimer): Promise<void> {
    const [turn, wasRunning] = [lastTurn, later?.active];
    await stopTimer(timer._id);
    // Where the service lets only one run, it has paused the later one for this one.
    if (!later || !wasRunning || turn !== lastTurn) return;
    if (await steps.isPaused(later)) await startTimer(later._id);
  }

  function begin(timer: LiveTimer, goesOn = (_other: LiveTimer): boolean => false): void {
    // It may run already, with the time of the last look.
    if (timer.active) tick.refresh();
    const others = list.timers.value.filter((other) => other.active && other !== timer);
    const kept = others.filter(goesOn);
    for (const other of others) if (!kept.includes(other)) void stopTimer(other._id);
    run(timer);
    if (kept.length > 0) return;
    select(timer._id);
    changes.tellTray(timer);
  }

  function run(timer: LiveTimer): void {
    // First: a clock that was set back while nothing ran must not count for this run.
    tick.followClock();
    const now = Date.now();
    const state = runStateOf(timer, now);
    list.runs.set(timer._id, state);
    if (!timer.isSynced || !timer.startedAt) timer.startedAt = new Date(now).toISOString();
    timer.time = Math.max(0, secondsAt(state, now));
    timer.active = true;
    tick.ensure();
    storage.startAutoSave();
    list.commit();
  }

  async function stopTimer(
    id: string,
    skipsService = false,
    { stoppedAt, quiet, onFailure }: StopOptions = {},
  ): Promise<boolean> {
    const timer = list.find(id);
    if (!timer?.active) return true;
    if (tick.isPaused()) tick.refresh();
    const { name, time, isSynced, lumivaneTimerId } = timer;
    log.info(`Stopping timer: ${name}`, {
      timerId: id,
      name,
      finalTime: time,
      isSynced,
      skipApiSync: skipsService,
    });
    const asksService = isSynced && !skipsService && lumivaneTimerId !== null;
    if (asksService) {
      // A second pause could reach the service after the next start.
      const pause = stops.get(id) ?? steps.pause(timer, { quiet, onFailure });
      stops.set(id, pause);
      if (!(await pause.finally(() => stops.delete(id)))) return false;
    }

    const state = list.runs.get(id);
    if (stoppedAt !== undefined && !isSynced && state) {
      timer.time = Math.min(timer.time, Math.max(0, secondsAt(state, stoppedAt)));
    }
    void changes.stopLocally(timer);
    if (asksService) await steps.pushPending(timer);
    return true;
  }

  return {
    startTimer,
    stopTimer,

    /**
     * Counts along with a timer that the service runs. What was started here after it goes on: nobody
     * meant to stop that. The service can tell of a start late.
     */
    followService(timer: LiveTimer, wasJustStarted: boolean): void {
      const startOf = ({ startedAt }: LiveTimer): number => Date.parse(startedAt ?? '');
      const margin = wasJustStarted ? CLOCK_MARGIN_MS : 0;
      begin(timer, (other) => startOf(other) > startOf(timer) + margin);
    },

    toggleTimer(given: LiveTimer | string): void {
      const timer = list.find(typeof given === 'string' ? given : given._id);
      if (!timer) return;
      const { _id: id } = timer;
      waiting.add(id);
      void (timer.active ? stopTimer(id) : startTimer(id)).finally(() => waiting.delete(id));
    },

    /** Whether the service still has to answer a press. */
    isWaiting: (id: string): boolean => waiting.has(id),

    /** Since when the running timer counts on its own from the time that it had or was given. */
    runningSince(id: string): number | null {
      tick.followClock();
      return list.runs.get(id)?.startTick ?? null;
    },

    /** What the running timer showed at an instant. */
    timeAt(id: string, instant: number): number | null {
      // The instant is one of the clock as it goes now.
      tick.followClock();
      const state = list.find(id)?.active ? list.runs.get(id) : undefined;
      return state && Number.isFinite(instant) ? secondsDuring(state, instant) : null;
    },

    /** Takes time away off a local timer that goes on running. */
    async removeIdleSpan(id: string, from: number, to: number): Promise<number | null> {
      const timer = list.find(id);
      const state = list.runs.get(id);
      if (!timer?.active || timer.isSynced || !state || state.isSynced) return null;
      if (!(from >= state.startTick && to >= from)) return null;
      const seconds = Math.round((to - from) / 1000);
      withoutSpan(state, seconds);
      timer.time = Math.max(0, secondsAt(state, Date.now()));
      log.info('Removed idle time from a running timer', { timerId: id, seconds });
      list.noteChange();
      list.publish();
      await storage.saveTimerToDb(timer);
      changes.tellTray(timer);
      return seconds;
    },
  };
}
