import { watch } from 'vue';

const LIMIT_MS = 5000;

/** Completes when this doesn't run any more; what takes long is left behind. */
export function soonEnded(isRunning: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const finish = (): void => {
      clearTimeout(limit);
      stop();
      resolve();
    };
    const limit = setTimeout(finish, LIMIT_MS);
    const stop = watch(isRunning, (runs) => runs || queueMicrotask(finish), { immediate: true });
  });
}
