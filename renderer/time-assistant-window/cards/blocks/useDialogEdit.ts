import { createLatestOnly } from '@shared/page/latest-only';
import { ref, watch, type Ref } from 'vue';
import { useTimeAssistantStore, type DayContext } from '../../store/time-assistant-store';

interface DialogEdit {
  isBusy: Readonly<Ref<boolean>>;
  /** A sentence for the person; empty when all is well. */
  error: Ref<string>;
  /**
   * Makes an edit on the day that the dialog was opened with. Only one at a time; the answer is null for
   * another one, for a failure, and when the dialog has been opened anew meanwhile.
   */
  run<Answer>(
    edit: (day: DayContext | null) => Promise<Answer>,
  ): Promise<{ answer: Answer } | null>;
}

/** For a dialog that makes one edit of the day, and stays open when that fails. */
export function useDialogEdit(
  isOpen: () => boolean,
  failure: { text: string; log: string },
): DialogEdit {
  const store = useTimeAssistantStore();
  const openings = createLatestOnly();
  const isBusy = ref(false);
  const error = ref('');
  let isCurrent = (): boolean => false;
  let day: DayContext | null = null;

  watch(
    isOpen,
    (open) => {
      if (!open) return;
      isCurrent = openings.start();
      day = store.shownDay;
      isBusy.value = false;
      error.value = '';
    },
    { immediate: true },
  );

  return {
    isBusy,
    error,
    async run(edit) {
      if (isBusy.value) return null;
      const isSameOpening = isCurrent;
      isBusy.value = true;
      error.value = '';
      try {
        const answer = await edit(day);
        return isSameOpening() ? { answer } : null;
      } catch (cause) {
        console.error(failure.log, cause);
        if (isSameOpening()) error.value = failure.text;
        return null;
      } finally {
        if (isSameOpening()) isBusy.value = false;
      }
    },
  };
}
