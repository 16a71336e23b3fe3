import { isModalOpen } from '@shared/kit/dialogs/layers';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useTimerStore } from '@shared/timers/timer-store';
import { onScopeDispose } from 'vue';
import { shortcutFor, type TimerShortcut } from './keyboard-shortcuts';
import { sendPageEvent } from './page-events';
import type { ScreenActions } from './useScreenActions';

const TEXT_FIELD = 'input, textarea, select, [contenteditable="true"]';

const CONTROL = 'button, a[href], summary, [role="button"], [role="checkbox"]';

const isAt = (target: EventTarget | null, what: string): boolean =>
  target instanceof Element && target.matches(what);

/** An open menu or panel has a use of its own for the same keys. */
const isLayerOpen = (): boolean =>
  isModalOpen() || document.querySelector('[role="menu"], [data-picker-layer]') !== null;

/** The Timer window's keys, wherever the focus is. */
export function useKeyboard(actions: ScreenActions): void {
  const { desktop } = window;
  const timers = useTimerStore();
  const settings = useSettingsStore();

  function step(by: 1 | -1): void {
    const { visibleTimers } = timers;
    const place = visibleTimers.findIndex(({ _id }) => _id === timers.selectedTimerId);
    if (place < 0 && by < 0) return;
    const next = visibleTimers[place + by];
    if (next) void timers.selectTimer(next);
  }

  const run: Record<TimerShortcut, () => unknown> = {
    'toggle-timer': timers.toggleSelectedTimer,
    delete: actions.deleteSelected,
    'select-all': timers.selectVisibleTimers,
    'log-time': actions.logTime,
    'add-timer': actions.addTimer,
    'import-tasks': actions.importTasks,
    search: () => document.getElementById('search')?.focus(),
    previous: () => step(-1),
    next: () => step(1),
    'toggle-compact': () =>
      sendPageEvent(settings.compactMode ? 'exit-compact-mode' : 'enter-compact-mode'),
    'developer-tools': desktop.showDevTools,
    quit: desktop.exit,
    hide: desktop.minimizeToTray,
  };

  function onKeydown(event: KeyboardEvent): void {
    const shortcut = shortcutFor(event, {
      isTyping: isAt(event.target, TEXT_FIELD),
      isOnControl: isAt(event.target, CONTROL),
      isDialogOpen: isLayerOpen(),
    });
    if (!shortcut) return;
    event.preventDefault();
    // A held key acts once; only the selection moves on.
    if (event.repeat && shortcut !== 'previous' && shortcut !== 'next') return;
    void run[shortcut]();
  }

  window.addEventListener('keydown', onKeydown);
  onScopeDispose(() => window.removeEventListener('keydown', onKeydown));
}
