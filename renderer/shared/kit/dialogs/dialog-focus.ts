import { pickerLayerOf, topmostDialogLayer } from './layers';

const NOT_TEXT = ['hidden', 'checkbox', 'radio', 'button', 'submit', 'file'];
/** What can take the focus, whether it is shown and enabled or not. */
export const CONTROL =
  'a[href], button, input, select, textarea, summary, [contenteditable="true"], [tabindex]';

function isTextField(element: Element): boolean {
  if (element instanceof HTMLInputElement) {
    return !element.disabled && !NOT_TEXT.includes(element.type);
  }
  return element instanceof HTMLTextAreaElement && !element.disabled;
}

export function tabbableIn(root: HTMLElement): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(CONTROL)].filter(
    (element) =>
      element.tabIndex >= 0 && !element.matches(':disabled') && element.getClientRects().length > 0,
  );
}

/** Whether a Tab goes past the last control of a box, or back past its first. */
function isTabLeaving({ shiftKey, isComposing }: KeyboardEvent, box: HTMLElement): boolean {
  // It chooses among the signs that are being composed.
  if (isComposing) return false;
  const stops = tabbableIn(box);
  return stops.length > 0 && stops.at(shiftKey ? 0 : -1) === document.activeElement;
}

/** A panel is drawn at the end of the page, but Tab finds it where it is seen: after its button. */
export function tabIntoPanel(event: KeyboardEvent, panel: HTMLElement | null): void {
  const first = panel && tabbableIn(panel)[0];
  if (!first || event.shiftKey) return;
  event.preventDefault();
  first.focus();
}

/** Closing a panel gives the focus back to its button, and the Tab goes on from there. */
export function tabOutOfPanel(
  event: KeyboardEvent,
  panel: HTMLElement | null,
  close: () => void,
): void {
  if (!panel || !isTabLeaving(event, panel)) return;
  if (event.shiftKey) event.preventDefault();
  close();
}

/** Brings the focus into a dialog that has just opened: to its first text field, else to the box. */
export function focusInside(box: HTMLElement): void {
  if (box.contains(document.activeElement)) return;
  const field = [...box.querySelectorAll<HTMLElement>('input, textarea')].find(isTextField);
  (field ?? box).focus({ preventScroll: true });
}

/** Tab goes round inside the dialog, not on to the page that it covers. */
export function keepTabInside(event: KeyboardEvent, box: HTMLElement): void {
  const stops = tabbableIn(box);
  const [edge, next] = event.shiftKey ? [stops.at(0), stops.at(-1)] : [stops.at(-1), stops.at(0)];
  const { activeElement } = document;
  // The focus falls to the body when the focused button is disabled, as while a form is being sent.
  const isInside = box.contains(activeElement) && (activeElement !== box || !event.shiftKey);
  if (isInside && edge && activeElement !== edge) return;
  event.preventDefault();
  (next ?? box).focus();
}

/**
 * Gives the focus back, unless something else has taken it in the meantime. What lies under a dialog that
 * has opened since doesn't get it: the dialog does.
 */
export function returnFocus(element: Element | null): void {
  const { activeElement } = document;
  const isFree = activeElement === null || activeElement === document.body;
  if (!isFree || !(element instanceof HTMLElement) || !element.isConnected) return;
  const dialog = topmostDialogLayer()?.querySelector<HTMLElement>('[role="dialog"]');
  if (dialog && !dialog.contains(element) && !pickerLayerOf(element)) focusInside(dialog);
  else element.focus({ preventScroll: true });
}

/** A pressed button can go away, and the focus with it: it goes on at the first control of `part`. */
export function catchFocus(part: HTMLElement | null): void {
  if (part) returnFocus(tabbableIn(part)[0] ?? null);
}
