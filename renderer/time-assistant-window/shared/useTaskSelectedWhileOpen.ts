import type { SelectedTask } from '@common/tasks/records';
import { pageBridge } from '@shared/page/page-bridge';
import { watch } from 'vue';

/** Hands a dialog the tasks that are chosen in the Select Task window, as long as it is open. */
export function useTaskSelectedWhileOpen(
  isOpen: () => boolean,
  handler: (task: SelectedTask) => void,
): void {
  watch(
    isOpen,
    (open, _before, onCleanup) => {
      const stopListening = open && pageBridge().onTaskSelected?.(handler);
      if (stopListening) onCleanup(stopListening);
    },
    { immediate: true, flush: 'sync' },
  );
}
