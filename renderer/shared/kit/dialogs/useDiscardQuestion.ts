import { useAlert } from '@shared/page/useAlert';

/** One key, often pressed for something else, doesn't take what somebody has entered in a dialog. */
export function useDiscardQuestion(entered: () => unknown, close: () => void) {
  const enteredText = (): string => JSON.stringify(entered());
  const textBefore = enteredText();

  return {
    async leaveByKey(event: KeyboardEvent): Promise<void> {
      if (event.defaultPrevented || event.isComposing || enteredText() === textBefore) return;
      event.preventDefault();
      if (event.repeat) return;
      const isSure = await useAlert().showConfirm("Closing now loses what you've entered.", {
        title: 'Discard your changes?',
        confirmText: 'Discard',
        cancelText: 'Keep editing',
        isDanger: true,
      });
      if (isSure) close();
    },
  };
}
