import TimerAppModal from '@shared/kit/controls/TimerAppModal.vue';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useTheme } from '@shared/theme/useTheme';
import { createApp, h } from 'vue';
import type { OpenedNote } from './open-note';

/** A longer one takes the page more than half a second to draw, in which it shows nothing else. */
const LONG_TEXT = 200_000;
/** For a window that shows without the keyboard. */
const FOCUS_LIMIT_MS = 1000;

/**
 * Has the window show before a very long note is in it. The page has to draw the note at once when
 * this ends: whatever is typed while it does waits, and reaches the note in its order.
 */
export async function showBeforeLongNote({ answer }: OpenedNote): Promise<void> {
  if ('error' in answer || answer.content.length < LONG_TEXT) return;
  useTheme().updateTheme(useSettingsStore().theme);
  const words = h(
    'p',
    { role: 'status', class: 'm-auto text-text-tertiary dark:text-text-dark-tertiary' },
    'Opening your note…',
  );
  const onClose = window.desktop.closeNotepadWindow;
  const frame = createApp(() =>
    h(TimerAppModal, { title: 'Notepad', noBodyScroll: true, onClose }, () => words),
  );
  frame.mount('#app');
  await new Promise((resolve) => {
    setTimeout(resolve, FOCUS_LIMIT_MS);
    for (const name of ['focus', 'keydown']) {
      window.addEventListener(name, resolve, { once: true, capture: true });
    }
  });
  frame.unmount();
}
