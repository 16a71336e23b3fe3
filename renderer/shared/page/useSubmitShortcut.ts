import { isSubmitShortcut, submitShortcutHintFor } from '@common/keys/submit-shortcut';
import { isModalOpen } from '@shared/kit/dialogs/layers';
import { isMacPlatform } from '@shared/kit/dialogs/platform';
import { onBeforeUnmount, onMounted } from 'vue';

/** Sends a form with the platform's submit keys, wherever the focus is, while its component shows. */
export function useSubmitShortcut(submit: (event: KeyboardEvent) => void): {
  submitShortcutHint: string;
} {
  const isMac = isMacPlatform();

  function onKeydown(event: KeyboardEvent): void {
    if (!isSubmitShortcut(event, isMac) || isModalOpen()) return;
    event.preventDefault();
    // A held key submits once.
    if (!event.repeat) submit(event);
  }

  onMounted(() => window.addEventListener('keydown', onKeydown));
  onBeforeUnmount(() => window.removeEventListener('keydown', onKeydown));

  return { submitShortcutHint: submitShortcutHintFor(isMac) };
}
