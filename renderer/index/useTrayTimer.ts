import { useSettingsStore } from '@shared/settings/settings-store';
import { useTimerStore } from '@shared/timers/timer-store';
import { computed, onScopeDispose, watch } from 'vue';

/** Keeps the tray's text and menu on the selected timer. */
export function useTrayTimer(): void {
  const { desktop } = window;
  const timers = useTimerStore();
  const settings = useSettingsStore();

  const text = computed(() =>
    settings.showTrayTime && timers.selectedTimer
      ? ` ${timers.formatTime(timers.selectedElapsed)}`
      : '',
  );

  const pauseMs = desktop.platform === 'darwin' ? 1000 : 500;
  let lastSent = 0;
  let sending: ReturnType<typeof setTimeout> | undefined;

  function send(): void {
    lastSent = performance.now();
    desktop.setTrayTitle(text.value);
  }

  /** At once when it can, so that a hidden page isn't woken a second time for each tick. */
  function sendSoon(): void {
    clearTimeout(sending);
    const wait = lastSent + pauseMs - performance.now();
    if (wait > 0) sending = setTimeout(send, wait);
    else send();
  }

  watch(text, sendSoon, { immediate: true });
  onScopeDispose(() => clearTimeout(sending));

  watch(
    () => {
      const { _id, name, active } = timers.selectedTimer ?? {};
      return [_id, name, active];
    },
    () => {
      const timer = timers.selectedTimer;
      desktop.updateCurrentTimer(
        timer && { _id: timer._id, name: timer.name, active: timer.active },
      );
    },
  );
}
