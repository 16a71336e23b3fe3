import { isModalOpen } from '@shared/kit/dialogs/layers';
import { onBeforeUnmount, onMounted } from 'vue';
import type { QuickAddTask } from './useQuickAddTask';

/** The keys of the whole window. On an untouched form the frame itself closes on Escape. */
export function useWindowKeys({
  state,
  isDirty,
  createTask,
  requestClose,
  askToDiscard,
}: QuickAddTask) {
  function onKeydown(event: KeyboardEvent): void {
    if (event.isComposing || isModalOpen()) return;
    if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault();
      // A held key asks once.
      if (!event.repeat) createTask();
    } else if (event.key === 'Escape' && !event.defaultPrevented && !state.saving) {
      if (!state.createdTask && !isDirty.value) return;
      event.preventDefault();
      void (state.createdTask ? requestClose() : askToDiscard());
    }
  }

  onMounted(() => window.addEventListener('keydown', onKeydown));
  onBeforeUnmount(() => window.removeEventListener('keydown', onKeydown));
}
