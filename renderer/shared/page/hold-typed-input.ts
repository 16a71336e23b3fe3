import { TYPED_INPUT_QUESTION } from '@common/shell/typed-input';

/** Has a quit ask first while this holds. Answers how to end that. */
export function tellOfInput(isTyped: () => boolean): () => void {
  const tell = (event: Event): void => {
    if (isTyped()) event.preventDefault();
  };
  window.addEventListener(TYPED_INPUT_QUESTION, tell);
  return () => window.removeEventListener(TYPED_INPUT_QUESTION, tell);
}

/** Has a quit ask first while a dialog is open in which somebody has typed. Answers whether one is. */
export function tellOfTypedInput(): () => boolean {
  let dialog: Element | null = null;
  const isOpen = (): boolean => dialog?.isConnected === true;
  document.addEventListener('input', ({ target }) => {
    const typedIn = target instanceof Element && target.closest('[role="dialog"]');
    if (typedIn) dialog = typedIn;
  });
  tellOfInput(isOpen);
  return isOpen;
}

/**
 * The same for a page in a tab, which holds on by itself, too: the tab asks before it closes then, and a
 * change of account leaves the page as it is.
 */
export function holdTypedInput(): void {
  const isOpen = tellOfTypedInput();
  window.addEventListener('beforeunload', (event) => {
    if (isOpen()) event.preventDefault();
  });
}
