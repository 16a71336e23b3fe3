import type { LiveTimer } from '@common/timers/records';
import { computed, ref, shallowRef, triggerRef } from 'vue';
import { searchTimers, sortTimers, type TimerOrder } from './timer-order';
import { secondsAt, type TimerRunState } from './run-state';

export type TimerList = ReturnType<typeof createTimerList>;

/**
 * The timers of a page, and how the running one counts. Records are changed in place; observers see
 * it when the list is published. The running time alone is published apart, so that a list isn't
 * drawn anew every second.
 */
export function createTimerList() {
  const timers = shallowRef<LiveTimer[]>([]);
  /** The same list, to be read unobserved. */
  let records: LiveTimer[] = [];
  const runs = new Map<string, TimerRunState>();
  const elapsedById = ref(new Map<string, number>());
  const totalSeconds = ref(0);
  /** Grows whenever the order may be another. */
  const version = ref(0);
  const order = ref<TimerOrder>({ searchText: '', sortCol: 'name', sortDesc: false });
  /** Something changed since the last save of all timers. */
  let isUnsaved = false;
  const removed = new Set<string>();

  const find = (id: string | null | undefined): LiveTimer | undefined =>
    timers.value.find(({ _id }) => _id === id);

  /**
   * The time that runs on changes no order, nor does a selection: only the version does. Sorted apart
   * from the search, which changes with every key.
   */
  const sorted = computed(() => {
    void version.value;
    return sortTimers(records, order.value);
  });
  const found = computed(() => {
    const { searchText } = order.value;
    return searchText ? searchTimers(sorted.value, searchText) : sorted.value;
  });

  function setRecords(next: LiveTimer[]): void {
    records = next;
    timers.value = next;
  }

  function publish(): void {
    triggerRef(timers);
    elapsedById.value = new Map(timers.value.map(({ _id, time }) => [_id, time]));
    totalSeconds.value = timers.value.reduce((sum, { time }) => sum + time, 0);
  }

  function commit(): void {
    isUnsaved = true;
    version.value += 1;
    publish();
  }

  return {
    timers,
    runs,
    elapsedById,
    totalSeconds,
    order,
    find,
    publish,
    commit,
    /** A new list whenever the timers are published, since their records are changed in place. */
    visibleTimers: computed(() => {
      void timers.value;
      return [...found.value];
    }),
    hasRunning: (): boolean => timers.value.some(({ active }) => active),

    replace(next: LiveTimer[]): void {
      setRecords(next);
      version.value += 1;
      publish();
    },

    append(timer: LiveTimer): void {
      setRecords([...records, timer]);
      commit();
    },

    remove(id: string): void {
      removed.add(id);
      setRecords(records.filter(({ _id }) => _id !== id));
      runs.delete(id);
      commit();
    },

    /** One that isn't here may also have gone with its account, and comes back with it. */
    wasRemoved: (id: string): boolean => removed.has(id),

    /** Counts the running timers on to now. Answers whether any runs. */
    refreshRunningTimes(now = Date.now()): boolean {
      let total = 0;
      let isRunning = false;
      for (const timer of timers.value) {
        const run = runs.get(timer._id);
        if (timer.active) isRunning = true;
        if (timer.active && run) {
          timer.time = secondsAt(run, now);
          timer.countedAt = now;
          elapsedById.value.set(timer._id, timer.time);
        }
        total += timer.time;
      }
      if (isRunning) totalSeconds.value = total;
      return isRunning;
    },

    noteChange(): void {
      isUnsaved = true;
    },

    /** Whether anything changed since it was last asked. */
    takeChange(): boolean {
      const changed = isUnsaved;
      isUnsaved = false;
      return changed;
    },
  };
}
