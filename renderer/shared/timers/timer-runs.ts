import type { LiveTimer, TimerCreation } from '@common/timers/records';
import { shallowReactive } from 'vue';
import { log } from './log';
import { endOfOthers, givenWay, isHeardInTime, verdictOn, type TimerStart } from './running-timer';
import { uncountedOf, waitingTime } from './own-time';
import { runStateOf, secondsAt } from './run-state';
import { createLatePauses } from './service/late-pauses';
import { createLeftStarts } from './service/left-starts';
import type { ServiceSteps, StartOutcome, StepOptions } from './service/service-steps';
import type { TimerChanges } from './timer-changes';
import type { TimerList } from './timer-list';
import type { TimerStorage } from './timer-storage';
import type { TimerTick } from './timer-tick';

export interface StopOptions extends StepOptions {
  /** When the person really stopped; what ran on after it doesn't count. */
  stoppedAt?: number;
}

type ServiceStart = Pick<LiveTimer, 'startedAt' | 'lumivaneTimerId'>;

/** People press what they saw so long ago. */
const UNSEEN_MS = 500;
/** Longer than the service may take. The window that told of the creation may have crashed. */
const LONGEST_CREATION_MS = 120_000;
/** Among the starts that an account is left with: the service may have paused the wanted timer. */
const DISPUTE = 'dispute';

interface TimerRunsOptions {
  list: TimerList;
  storage: TimerStorage;
  tick: TimerTick;
  changes: TimerChanges;
  steps: ServiceSteps;
  select: (id: string) => void;
}

export type TimerRuns = ReturnType<typeof createTimerRuns>;

/** Starting and stopping: one timer runs at a time. */
export function createTimerRuns({ list, storage, tick, changes, steps, select }: TimerRunsOptions) {
  /** The timer that somebody started last, here or elsewhere. It runs, or waits for the service. */
  let wanted: TimerStart | null = null;
  /** The one that was last seen to run. */
  let running: TimerStart | null = null;
  /** On their way to the service: of timers, and of those that it creates for the list. */
  const starts = new Map<string, Promise<boolean>>();
  /** Among the starts: how those end whose timer isn't in the list yet. */
  const creations = new Map<string, (timer?: LiveTimer) => void>();
  const stops = new Map<string, Promise<boolean>>();
  /** Among the starts: another timer was started since. */
  const overtaken = new Set<string>();
  /** Those that the service's word has just started or stopped here. */
  const justTold = shallowReactive(new Map<string, ReturnType<typeof setTimeout>>());
  const waiting = shallowReactive(new Set<string>());
  /** As long as it is above 0, the service may have paused the wanted timer for one that was left. */
  let disputes = 0;
  /** The wanted timer, when the service couldn't be asked whether it paused it. */
  let doubtful: string | null = null;
  /** Unless it was stopped since. */
  const runningStart = (): TimerStart | null => (list.find(running?.id)?.active ? running : null);
  const isStarting = (id: string): boolean => starts.has(id);
  /**
   * Whether the service may have paused a timer for another one's start, which the person has left. Its
   * own count then lacks what the timer counts here.
   */
  const isDisputed = (id: string): boolean =>
    disputes > 0 || [...starts.keys()].some((other) => other !== id);
  const latePauses = createLatePauses({
    list,
    changes,
    isStarting,
    triesAgain: storage.isAutoSaveAllowed,
  });
  const pressedLast = (): LiveTimer | undefined => list.find(wanted?.id);
  const goOn = (last: string | undefined): void => {
    const timer = list.find(last);
    if (timer?.isSynced && wanted?.id === last && !timer.active) void startTimer(timer._id);
  };
  const leftStarts = createLeftStarts(list, steps, goOn, pressedLast);

  function noteTold(id: string): void {
    clearTimeout(justTold.get(id));
    justTold.set(
      id,
      setTimeout(() => justTold.delete(id), UNSEEN_MS),
    );
  }

  /** The button changes with a late answer. Whoever pressed it once more meanwhile meant the same. */
  function noteAnswer(id: string, askedAt: number): void {
    if (waiting.has(id) && Date.now() - askedAt > UNSEEN_MS) noteTold(id);
  }

  /** Whatever was pressed before gives way, also where the service answers it later. */
  function press(start: TimerStart): void {
    wanted = start;
    for (const other of starts.keys()) if (other !== start.id) overtaken.add(other);
  }

  async function startTimer(
    id: string,
    skipsService = false,
    options: StepOptions = {},
  ): Promise<boolean> {
    const timer = list.find(id);
    if (!timer) {
      console.error('Timer not found:', id);
      return false;
    }
    const askedAt = Date.now();
    press({ id, at: askedAt });
    const underWay = starts.get(id);
    if (underWay && !skipsService) return underWay;
    const { name, time, isSynced, startedAt } = timer;
    log.info(`Starting timer: ${name}`, {
      timerId: id,
      name,
      currentTime: time,
      isSynced,
      skipApiSync: skipsService,
      startedAt,
    });
    if (!isSynced || skipsService) {
      begin(timer, Date.now());
      return true;
    }
    const start = startOnService(timer, askedAt, options);
    starts.set(id, start);
    return start;
  }

  async function startOnService(
    timer: LiveTimer,
    at: number,
    options: StepOptions,
  ): Promise<boolean> {
    const id = timer._id;
    const isLeft = (): boolean => wanted?.id !== id && !leftStarts.isLast(id);
    const outcome = await steps.start(timer, options, isLeft).finally(() => starts.delete(id));
    // Whoever has been to another account meanwhile finds it as a new record.
    const isStarted = settleStart({ id, at }, outcome, list.find(id) ?? timer);
    if (isStarted) noteAnswer(id, at);
    return isStarted;
  }

  /** The service creates a timer, and so starts it, before it is in the list. */
  function followCreation({ id, at, isUnderWay }: TimerCreation): void {
    if (!isUnderWay) settleCreation(id);
    else if (!creations.has(id)) {
      // This window may hear of it only now.
      if (wanted && wanted.at > at) overtaken.add(id);
      else press({ id, at });
      const limit = setTimeout(() => settleCreation(id), LONGEST_CREATION_MS);
      const start = new Promise<boolean>((resolve) =>
        creations.set(id, (timer) => {
          clearTimeout(limit);
          starts.delete(id);
          resolve(settleStart({ id, at }, timer ? 'started' : 'failed', timer));
        }),
      );
      starts.set(id, start);
    }
  }

  /** It is in the list now, or won't come. */
  function settleCreation(id: string, timer?: LiveTimer): void {
    const settle = creations.get(id);
    creations.delete(id);
    settle?.(timer);
  }

  /** What the service's answer to a press means now: since then the person may have gone on. */
  function settleStart(
    { id, at: askedAt }: TimerStart,
    outcome: StartOutcome,
    timer: LiveTimer | undefined,
  ): boolean {
    const wasOvertaken = overtaken.delete(id);
    // Deleted, or replaced by another account's timers, while the service answered.
    const isHere = timer !== undefined && list.find(timer._id) === timer;
    // Its account may be back after a press in another one.
    const isBack = isHere && leftStarts.isLast(id) && !list.find(wanted?.id);
    const isWanted = wanted?.id === id || isBack;
    leftStarts.answered(id, outcome === 'failed' ? undefined : timer);
    // It may still have to be paused there, which waited for this start.
    if (timer?.pausedAt && outcome !== 'started') latePauses.sendAllNow();
    if (isWanted) {
      const isStarted = isHere && outcome === 'started';
      // Whoever deletes what they have just started had left the one before it all the same.
      if (timer && outcome === 'started' && list.wasRemoved(timer._id)) leaveAll(askedAt);
      wanted = isStarted ? { id: timer._id, at: wanted?.at ?? askedAt } : runningStart();
    }
    if (!isHere || outcome === 'failed') {
      if (!isWanted || outcome !== 'failed') void settleDispute();
      return false;
    }
    if (outcome === 'started') {
      const startedAt = Date.parse(timer.startedAt ?? '') || askedAt;
      const since = Math.min(Math.max(startedAt, askedAt), Date.now());
      if (isWanted) begin(timer, since);
      else if (!timer.active) run(timer, since);
    }
    // The person has gone on to another one, but the service may have started this one too. Only one
    // that is known to run has counted since. Where the other didn't start, `wanted` is one from before,
    // which takes nothing off what this timer had.
    const leftAt = wanted ? Math.max(wanted.at, askedAt) : undefined;
    if (!isWanted) void settleDispute(timer, timer.active ? leftAt : undefined);
    else if (wasOvertaken) void settleDispute();
    return isWanted && outcome === 'started';
  }

  /** Pauses the one that was left, and sees to it that the wanted one runs on. */
  async function settleDispute(left?: LiveTimer, until?: number): Promise<void> {
    const isLeft = left && giveWay(left, until);
    disputes += 1;
    try {
      await isLeft;
      await keepWanted();
    } finally {
      disputes -= 1;
      if (disputes === 0) leftStarts.answered(DISPUTE);
    }
  }

  /** Where the service lets only one run, it has paused the wanted timer for one that was left. */
  async function keepWanted(): Promise<void> {
    const id = wanted?.id;
    if (!id) return;
    await starts.get(id);
    // It couldn't be started, and the one before it goes on.
    if (wanted?.id !== id) return keepWanted();
    const timer = list.find(id);
    // Another window may have logged it, which stopped it.
    if (!timer?.isSynced || !timer.active) return;
    const isPaused = await steps.isPaused(timer);
    if (wanted?.id !== id || !timer.active) return;
    doubtful = isPaused === undefined ? id : null;
    if (isPaused === false) return;
    await countHere(timer);
    if (isPaused) await startTimer(timer._id);
  }

  /** It runs on here, which the service may not know. */
  async function countHere(timer: LiveTimer): Promise<void> {
    await changes.updateTimer(timer._id, waitingTime(timer), { skipSync: true });
  }

  /** Ends a timer for another one: here at once, and on the service as soon as it answers. */
  async function giveWay(timer: LiveTimer, until = Date.now(), isTold = false): Promise<void> {
    const wasActive = timer.active;
    if (wasActive) tick.refresh();
    const now = Date.now();
    const ownCount = isDisputed(timer._id);
    const sendsTime = timer.pendingSync.includes('time') || ownCount;
    const uncountedThere = ownCount ? undefined : uncountedOf(timer);
    // One that runs on the service alone has the time of now.
    const state = list.runs.get(timer._id) ?? runStateOf(timer, now);
    const leftRun = isTold && !sendsTime ? timer.startedAt : null;
    const isCountedThere = !sendsTime;
    const way = givenWay(timer, state, { until, now });
    const fields = { ...way, uncountedThere, leftRun, isCountedThere };
    if (wasActive) {
      Object.assign(timer, fields);
      void changes.stopLocally(timer);
    } else void changes.updateTimer(timer._id, fields, { skipSync: true });
    // It has run on there since it gave way.
    const isLate = !isTold && !isHeardInTime(until, now);
    await latePauses.send(timer, { sendsTime: sendsTime || isLate });
  }

  function leaveAll(until: number, except?: LiveTimer, isTold = false): void {
    for (const timer of list.timers.value) {
      if (timer.active && timer !== except) void giveWay(timer, until, isTold);
    }
  }

  /** The others count up to the instant from which this one does, unless the service told of it late. */
  function begin(
    timer: LiveTimer,
    since: number,
    { selects = true, isTold = false, until = since } = {},
  ): void {
    // It may run already, with the time of the last look.
    if (timer.active) tick.refresh();
    running = { id: timer._id, at: since };
    doubtful = null;
    leaveAll(until, timer, isTold);
    run(timer, timer.active ? Date.now() : since);
    if (selects) select(timer._id);
    changes.tellTray(timer);
  }

  function run(timer: LiveTimer, since: number): void {
    // First: a clock that was set back while nothing ran must not count for this run.
    tick.followClock();
    const state = runStateOf(timer, since);
    list.runs.set(timer._id, state);
    if (!timer.isSynced || !timer.startedAt) timer.startedAt = new Date(since).toISOString();
    timer.time = Math.max(0, secondsAt(state, Date.now()));
    timer.active = true;
    if (timer.pausedAt) timer.pausedAt = null;
    if (timer.restedAt) timer.restedAt = null;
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
    const former = wanted;
    const askedAt = Date.now();
    const ownCount = isDisputed(id);
    if (former?.id === id) wanted = null;
    tick.catchUp();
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
      if (ownCount) await countHere(timer);
      // A second pause could reach the service after the next start.
      const pause = stops.get(id) ?? steps.pause(timer, { quiet, onFailure });
      stops.set(id, pause);
      if (!(await pause.finally(() => stops.delete(id)))) {
        wanted ??= former;
        return false;
      }
      // Another one was started meanwhile.
      if (!timer.active) return true;
      noteAnswer(id, askedAt);
      tick.catchUp();
    }

    const state = list.runs.get(id);
    if (stoppedAt !== undefined && !isSynced && state) {
      timer.time = Math.min(timer.time, Math.max(0, secondsAt(state, stoppedAt)));
    }
    void changes.stopLocally(timer);
    if (asksService) await steps.pushPending(timer);
    return true;
  }

  const startTold = (
    { _id: id, startedAt, lumivaneTimerId }: ServiceStart & Pick<LiveTimer, '_id'>,
    heardAt?: number,
  ): TimerStart => ({
    id,
    at: Date.parse(startedAt ?? '') || 0,
    heardAt,
    serviceId: lumivaneTimerId,
  });

  function runningByService(): TimerStart | null {
    const start = runningStart();
    const timer = list.find(start?.id);
    return timer?.lumivaneTimerId && timer.startedAt ? startTold(timer) : start;
  }

  const verdictNow = (told: TimerStart) =>
    verdictOn(told, {
      running: runningByService(),
      starting: wanted && isStarting(wanted.id) ? wanted : null,
    });

  return {
    startTimer,
    stopTimer,

    /** Whether nobody has started another one here since the service's timer was started there. */
    isLastStart: (told: ServiceStart, heardAt?: number): boolean =>
      verdictNow(startTold({ _id: '', ...told }, heardAt)) === 'runs',

    /** The service runs the timer, whose time is the one that it has now. */
    followService(timer: LiveTimer, heardAt?: number): void {
      // The answer to its start will tell.
      if (isStarting(timer._id)) return;
      const told = startTold(timer, heardAt);
      const verdict = verdictNow(told);
      if (verdict === 'gives-way') {
        void giveWay(timer, running?.at);
        return;
      }
      for (const other of list.timers.value) {
        if (other.active !== (other === timer)) noteTold(other._id);
      }
      const now = Date.now();
      const until = endOfOthers(told, now);
      begin(timer, now, { selects: verdict === 'runs', isTold: true, until });
      running = told;
      if (verdict === 'runs') wanted = told;
    },

    /** The service runs it no more. */
    followPause(id: string): Promise<boolean> {
      noteTold(id);
      return stopTimer(id, true);
    },

    /** Other timers are about to take the place of these. */
    leaveList(): void {
      const unanswered = [...starts.keys(), ...(disputes > 0 ? [DISPUTE] : [])];
      leftStarts.note({ last: wanted?.id, before: list.find(runningStart()?.id) }, unanswered);
    },

    /** Of several that the service runs, only the one that was started last goes on. */
    giveWay,
    /** The service answers again, or another window left something to tell. */
    catchUpOnService(): void {
      latePauses.sendAllNow();
      if (doubtful) void settleDispute();
    },

    followCreation,
    settleCreation,
    /** Whether nothing was started since that press. */
    isWanted: (id: string): boolean => wanted?.id === id,

    /** Settles when the service has answered the start that is under way, if any. */
    started: async (id: string): Promise<void> => void (await starts.get(id)),
    /** As `started`, of all. Any of them may be the start of a timer that isn't known here yet. */
    allStarted: async (): Promise<void> => void (await Promise.all(starts.values())),
    isStarting,
    /** What the service says of this timer may come from a start that the person has left. */
    isContested: (id: string): boolean => wanted?.id === id && (isDisputed(id) || doubtful === id),

    toggleTimer(given: LiveTimer | string): void {
      const timer = list.find(typeof given === 'string' ? given : given._id);
      if (!timer) return;
      const { _id: id } = timer;
      // Whoever was about to start it, or to stop it, has what they want.
      if (justTold.has(id)) return;
      waiting.add(id);
      void (timer.active ? stopTimer(id) : startTimer(id)).finally(() => waiting.delete(id));
    },

    /** Whether a press of its button would mean what was there before. Buttons take none meanwhile. */
    isJustTold: (id: string): boolean => justTold.has(id),

    /** Whether the service still has to answer a press. */
    isWaiting: (id: string): boolean => waiting.has(id),
  };
}
