import { isEditablePasteTarget } from '@common/tabs/paste-target';
import { pageScript } from './page-script';

/** Begins the console line by which a page reports a paste; this run's nonce follows. */
export const PASTE_SENTINEL = '__LV_PASTE_LINK__:';

/** Runs apart from the page's own scripts, which therefore never learn the nonce. */
function reportPastes(line: string, isEditable: (node: Node | null) => boolean): void {
  const marked = document as Document & { __lvPasteLinkListener?: true };
  if (marked.__lvPasteLinkListener) return;
  marked.__lvPasteLinkListener = true;
  let isMeant = true;

  /** On Linux a middle click pastes, too, but not what was copied. */
  function followClick({ button }: MouseEvent): void {
    isMeant = button !== 1;
    setTimeout(() => (isMeant = true));
  }

  /** Keys that are held down paste again and again. One alone only scrolls, and a menu may follow. */
  function followKey({ repeat, ctrlKey, metaKey, shiftKey }: KeyboardEvent): void {
    isMeant = !repeat || !(ctrlKey || metaKey || shiftKey);
  }

  function isOutsideText(event: ClipboardEvent): boolean {
    const { activeElement, body, documentElement } = document;
    const hasFocus = activeElement && activeElement !== body && activeElement !== documentElement;
    const target = event.composedPath()[0] ?? event.target;
    return event.isTrusted && !hasFocus && !isEditable(target as Node | null);
  }

  function followPaste(event: ClipboardEvent): void {
    if (!isMeant || !isOutsideText(event)) return;
    // The page's own handlers come after this one.
    setTimeout(() => {
      if (!event.defaultPrevented) console.log(line);
    });
  }
  window.addEventListener('mouseup', followClick, true);
  window.addEventListener('keydown', followKey, true);
  window.addEventListener('paste', followPaste, true);
}

export function pageListenerSource(nonce: string): string {
  return pageScript(reportPastes, PASTE_SENTINEL + nonce, isEditablePasteTarget);
}
