import { useToasts } from '@shared/kit/dialogs/useToasts';
import { onScopeDispose, ref } from 'vue';

/** What went wrong in a dialog. Who has closed it meanwhile reads it beside the day. */
export function useDialogError() {
  const toasts = useToasts();
  const errorText = ref('');
  let isOpen = true;
  onScopeDispose(() => {
    isOpen = false;
  });

  return {
    errorText,
    isOpen: (): boolean => isOpen,
    tell(sentence: string): void {
      if (isOpen) errorText.value = sentence;
      else toasts.error(sentence);
    },
  };
}
