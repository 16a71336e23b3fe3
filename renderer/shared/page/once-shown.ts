import { onBeforeUnmount, onMounted } from 'vue';

/** A hidden page draws nothing, and its work isn't to wait for that. */
const LONGEST_WAIT_MS = 200;

/** For what a component begins by itself and its first picture needn't wait for. */
export function onceShown(begin: () => void): void {
  let waiting: number | undefined;
  onMounted(() => {
    waiting = requestIdleCallback(begin, { timeout: LONGEST_WAIT_MS });
  });
  onBeforeUnmount(() => {
    if (waiting !== undefined) cancelIdleCallback(waiting);
  });
}
