import { onScopeDispose } from 'vue';

/** Milliseconds after the last key press, when a search is worth asking the service. */
const PAUSE = 250;

export function useTypingPause(onRest: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => clearTimeout(timer);
  onScopeDispose(cancel);
  return {
    /** A key was pressed. */
    restart() {
      cancel();
      timer = setTimeout(onRest, PAUSE);
    },
    cancel,
  };
}
