import { saveBeforeQuit } from './save-before-quit';

/**
 * For a write under way. Until its outcome is known and dealt with, neither the person nor a successor
 * closes the window, and a quit waits: a failure would go unseen. Answers how to let go.
 */
export function holdWindow(): () => void {
  const hold = (event: Event): void => event.preventDefault();
  let finish = (): void => {};
  const dealtWith = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const forgetQuit = saveBeforeQuit(() => dealtWith);
  window.addEventListener('beforeunload', hold);
  return () => {
    window.removeEventListener('beforeunload', hold);
    forgetQuit();
    finish();
  };
}
