import { log } from './log';
import { secondsAt, secondsDuring, withoutSpan } from './run-state';
import type { TimerList } from './timer-list';
import type { TimerStorage } from './timer-storage';
import type { TimerTick } from './timer-tick';

interface RunningTimesOptions {
  list: TimerList;
  storage: TimerStorage;
  tick: Pick<TimerTick, 'followClock'>;
}

/** What running timers showed at an instant, and time that is taken off them. */
export function createRunningTimes({ list, storage, tick }: RunningTimesOptions) {
  return {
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
      return seconds;
    },
  };
}
