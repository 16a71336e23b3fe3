import { isEditablePasteTarget } from '@common/tabs/paste-target';
import { tabbableIn } from '@shared/kit/dialogs/dialog-focus';

/** A busy computer shows the window before its page is drawn; one that couldn't load has no field. */
const FIELD_LIMIT_MS = 10_000;

declare global {
  interface Window {
    /** The main process hands over what was typed before the window had the keyboard. */
    typeEarlyKeys?: typeof typeEarlyKeys;
  }
}

function goToNext(from: Element): void {
  const stops = tabbableIn(document.body);
  stops[stops.findIndex((stop) => stop === from) + 1]?.focus();
}

function press(key: string): void {
  const place = document.activeElement ?? document.body;
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  if (!place.dispatchEvent(event)) return;
  if (key === 'Tab') goToNext(place);
  else if (key === ' ' && place.matches('[type="checkbox"]')) (place as HTMLElement).click();
  // Elsewhere a text would go to the field before, and take the focus back there.
  else if (isEditablePasteTarget(place)) {
    const text = key === 'Enter' && place instanceof HTMLTextAreaElement ? '\n' : key;
    if (key === 'Backspace') document.execCommand('delete');
    else if ([...text].length === 1) document.execCommand('insertText', false, text);
  }
}

/** The page may take it over, as it does with any other paste. */
function paste(text: string): void {
  const place = document.activeElement;
  if (!text || !place) return;
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  const isTaken = !place.dispatchEvent(event);
  if (!isTaken && isEditablePasteTarget(place)) document.execCommand('insertText', false, text);
}

/** Does what the keys would have done here, once something has the focus. */
export async function typeEarlyKeys(keys: (string | { pasted: string })[]): Promise<void> {
  if (document.activeElement === document.body) {
    await new Promise((resolve) => {
      addEventListener('focusin', resolve, { once: true });
      setTimeout(resolve, FIELD_LIMIT_MS);
    });
  }
  for (const key of keys) {
    if (typeof key === 'string') press(key);
    else paste(key.pasted);
    // It may have moved the focus, or drawn what the next one is for.
    await scheduler.yield();
  }
}
