import { useToasts } from '@shared/kit/dialogs/useToasts';
import { onScopeDispose, ref } from 'vue';

/**
 * What went wrong in a dialog. Who has closed it meanwhile reads it beside the day. `isShown` is for a
 * dialog that lives on while it is closed.
 */
export function useDialogError(isShown: () => boolean = () => true) {
  const toasts = useToasts();
  const errorText = ref('');
  let isThere = true;
  onScopeDispose(() => {
    isThere = false;
  });
  const isOpen = (): boolean => isThere && isShown();

  return {
    errorText,
    isOpen,
    tell(sentence: string): void {
      if (isOpen()) errorText.value = sentence;
      else toasts.error(sentence);
    },
  };
}
