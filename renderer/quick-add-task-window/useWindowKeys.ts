import { commandLetter } from '@common/keys/command-letter';
import { isModalOpen } from '@shared/kit/dialogs/layers';
import { onBeforeUnmount, onMounted } from 'vue';
import type { QuickAddTask } from './useQuickAddTask';

/** The system's key for closing a window, which would lose what was typed without a question. */
function isCloseKey(event: KeyboardEvent): boolean {
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  return commandLetter(event) === 'w' && (ctrlKey || metaKey) && !altKey && !shiftKey;
}

/** The keys of the whole window. On an untouched form the frame itself closes on Escape. */
export function useWindowKeys({
  state,
  isDirty,
  createTask,
  requestClose,
  askToDiscard,
}: QuickAddTask) {
  function onKeydown(event: KeyboardEvent): void {
    const hasInput = state.createdTask !== null || isDirty.value;
    if (event.isComposing || isModalOpen()) {
      // Pressed again, it would answer the question that its first press has asked.
      if (isCloseKey(event) && hasInput) event.preventDefault();
      return;
    }
    if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault();
      // A held key asks once.
      if (!event.repeat) createTask();
    } else if ((event.key === 'Escape' || isCloseKey(event)) && !event.defaultPrevented) {
      if (state.saving) return;
      if (!hasInput) return;
      event.preventDefault();
      void (state.createdTask ? requestClose() : askToDiscard());
    }
  }

  onMounted(() => window.addEventListener('keydown', onKeydown));
  onBeforeUnmount(() => window.removeEventListener('keydown', onKeydown));
}
