import { readSessionValue, writeSessionValue } from '@shared/page/session-memory';
import { useTimerStore } from '@shared/timers/timer-store';
import { onScopeDispose, watch } from 'vue';

const RUNNING_TIMER = 'lvRunningTimer';

/**
 * A menu can have the window load anew, also while nobody sees it, and so does the end of its process.
 * The timer that counts here alone goes on; those of the service run on there.
 */
export function useTimerOverReload(): { goOn: () => Promise<void> } {
  const timers = useTimerStore();
  const remember = (id = ''): void => writeSessionValue(RUNNING_TIMER, id);

  watch(
    () => (timers.activeTimer?.isSynced === false ? timers.activeTimer._id : undefined),
    remember,
  );
  // What was counted since the last save.
  const save = (): void => void timers.saveAllTimers().catch(() => undefined);
  window.addEventListener('beforeunload', save);
  onScopeDispose(() => window.removeEventListener('beforeunload', save));

  return {
    async goOn() {
      const id = readSessionValue(RUNNING_TIMER);
      const timer = timers.timers.find(({ _id }) => _id === id);
      if (!timer) remember();
      // It runs already when its account only got a new id.
      else if (!timer.active) await timers.startTimer(timer._id);
    },
  };
}
