import { onBeforeUnmount, readonly, ref, watch, type Ref } from 'vue';

/**
 * The time in milliseconds while something is due: it moves once a second, as the seconds that are
 * left change, and rests when nothing is ahead any more.
 */
export function useCountdownClock(dueTimes: () => readonly number[]): Readonly<Ref<number>> {
  const now = ref(Date.now());
  let timer: ReturnType<typeof setTimeout> | undefined;

  function tick(): void {
    clearTimeout(timer);
    now.value = Date.now();
    const next = Math.min(...dueTimes().filter((dueAt) => dueAt > now.value));
    if (next < Infinity) timer = setTimeout(tick, (next - now.value) % 1000 || 1000);
  }

  watch(dueTimes, tick, { immediate: true });
  onBeforeUnmount(() => clearTimeout(timer));
  return readonly(now);
}
