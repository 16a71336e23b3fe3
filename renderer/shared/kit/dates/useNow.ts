import { startOfDay } from '@common/time/days';
import { computed, onBeforeUnmount, readonly, ref, watch, type Ref } from 'vue';

/**
 * The time in milliseconds, read anew at an interval while the page is seen. A page that nobody sees
 * needs no clock; it catches up when it is shown.
 */
export function useNow(interval: () => number): { now: Readonly<Ref<number>>; refresh(): void } {
  const now = ref(Date.now());
  let timer: ReturnType<typeof setInterval> | undefined;

  function refresh(): void {
    now.value = Date.now();
  }

  function followClock(): void {
    clearInterval(timer);
    if (document.hidden) return;
    refresh();
    if (interval() > 0) timer = setInterval(refresh, interval());
  }

  watch(interval, followClock, { immediate: true });
  document.addEventListener('visibilitychange', followClock);
  onBeforeUnmount(() => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', followClock);
  });

  return { now: readonly(now), refresh };
}

/** The day's beginning; another day after midnight, also in a page that stays open. */
export function useToday(): Readonly<Ref<Date>> {
  const { now } = useNow(() => 60_000);
  return computed(() => startOfDay(new Date(now.value)));
}
