import { onScopeDispose, ref } from 'vue';

/** Milliseconds after the last key press, when a search is worth asking the service. */
const PAUSE = 250;

export function useTypingPause(onRest: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isTyping = ref(false);

  function cancel(): void {
    clearTimeout(timer);
    isTyping.value = false;
  }

  onScopeDispose(cancel);
  return {
    /** The service hasn't been asked yet for what is typed. */
    isTyping,
    /** A key was pressed. */
    restart() {
      clearTimeout(timer);
      isTyping.value = true;
      timer = setTimeout(() => {
        isTyping.value = false;
        onRest();
      }, PAUSE);
    },
    cancel,
  };
}
