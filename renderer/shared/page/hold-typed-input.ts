/**
 * For a page in a tab: it holds on while a dialog is open in which somebody has typed. The tab asks
 * before it closes then, and a change of account leaves the page as it is.
 */
export function holdTypedInput(): void {
  let dialog: Element | null = null;
  document.addEventListener('input', ({ target }) => {
    const typedIn = target instanceof Element && target.closest('[role="dialog"]');
    if (typedIn) dialog = typedIn;
  });
  window.addEventListener('beforeunload', (event) => {
    if (dialog?.isConnected) event.preventDefault();
  });
}
