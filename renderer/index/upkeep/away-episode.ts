import type { useTimerStore } from '@shared/timers/timer-store';
import type { IdleEntry, IdlePrompt } from './idle-records';

type TimerStore = Pick<ReturnType<typeof useTimerStore>, 'timers' | 'timeAt' | 'runningSince'>;

/**
 * Often the last thing that a person does before leaving is to start a timer or to set its time, which
 * takes a moment, on the service above all. Such a timer was running when the away time began.
 */
const START_LAG_MS = 10_000;

interface AwayEpisode {
  since: number;
  entries: IdleEntry[];
  /** Asleep or locked, and the person not yet seen back. */
  systemAway: boolean;
}

/** The time since the person was last seen, with the timers that ran then. */
export function createAwayEpisode(store: TimerStore) {
  let episode: AwayEpisode | null = null;

  const running = () => store.timers.filter(({ active }) => active);

  function afterLastStart(instant: number): number {
    const starts = running().map(({ _id }) => store.runningSince(_id) ?? instant);
    return Math.max(instant, ...starts.filter((start) => start - instant <= START_LAG_MS));
  }

  function entriesAt(instant: number): IdleEntry[] {
    return running().flatMap(({ _id, name, uuid, isSynced, lumivaneTimerId }) => {
      const timeAtIdle = store.timeAt(_id, instant);
      const wasRunning = isSynced || timeAtIdle !== null;
      return wasRunning ? [{ _id, name, uuid, isSynced, lumivaneTimerId, timeAtIdle }] : [];
    });
  }

  return {
    isOpen: (): boolean => episode !== null,
    isSystemAway: (): boolean => episode?.systemAway ?? false,

    /** Begins at an instant; an open one begins earlier when that instant is earlier. */
    open(instant: number, { systemAway = false } = {}): void {
      const since = afterLastStart(instant);
      if (!episode || since < episode.since) {
        const wasAway = episode?.systemAway ?? false;
        episode = { since, entries: entriesAt(since), systemAway: wasAway };
      }
      if (systemAway) episode.systemAway = true;
    },

    endSystemAway(): void {
      if (episode) episode.systemAway = false;
    },

    drop(): void {
      episode = null;
    },

    /** Ends it. Answers the away time when it lasted long enough and a timer still runs. */
    close(until: number, shortest: number): IdlePrompt | null {
      if (!episode) return null;
      const { since, entries } = episode;
      episode = null;
      if (until - since < shortest) return null;
      const stillRunning = new Set(running().map(({ _id }) => _id));
      const open = entries.filter(({ _id }) => stillRunning.has(_id));
      return open.length > 0 ? { since, until, entries: open } : null;
    },
  };
}
