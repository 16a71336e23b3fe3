import type { TimeRange } from '@common/time-assistant/records/activity';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createLatestOnly } from '@shared/page/latest-only';
import { ref, watch, type Ref } from 'vue';
import { useDialogError } from '../../shared/useDialogError';
import { useSentLogs } from '../../shared/useSentLogs';
import type { DayContext } from '../../store/day-edits';
import { useTimeAssistantStore } from '../../store/time-assistant-store';

interface DialogEdit {
  isBusy: Readonly<Ref<boolean>>;
  /** A sentence for the person; empty when all is well. */
  error: Readonly<Ref<string>>;
  /** Says what went wrong. Who has closed the dialog meanwhile reads it beside the day. */
  tell(sentence: string): void;
  /**
   * Makes an edit on the day that the dialog was opened with. Only one at a time; the answer is null for
   * another one, for a failure, and when the dialog has been opened anew meanwhile.
   */
  run<Answer>(
    edit: (day: DayContext | null) => Promise<Answer>,
  ): Promise<{ answer: Answer } | null>;
}

interface DialogEditOptions {
  isOpen: () => boolean;
  /** What the edit changes. */
  span: () => TimeRange | null;
  failure: { text: string; log: string };
}

/** For a dialog that makes one edit of the day, and stays open when that fails. */
export function useDialogEdit({ isOpen, span, failure }: DialogEditOptions): DialogEdit {
  const store = useTimeAssistantStore();
  const logs = useSentLogs();
  const toasts = useToasts();
  const openings = createLatestOnly();
  const isBusy = ref(false);
  const { errorText: error, tell } = useDialogError(isOpen);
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
    tell,
    async run(edit) {
      if (isBusy.value) return null;
      error.value = logs.textOf(logs.logOnItsWay(span(), day));
      if (error.value) return null;
      const isSameOpening = isCurrent;
      isBusy.value = true;
      try {
        const answer = await edit(day);
        return isSameOpening() ? { answer } : null;
      } catch (cause) {
        console.error(failure.log, cause);
        if (isSameOpening()) tell(failure.text);
        else toasts.error(failure.text);
        return null;
      } finally {
        if (isSameOpening()) isBusy.value = false;
      }
    },
  };
}
