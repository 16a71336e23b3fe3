import { EarlyKeys } from '@main/shared/early-keys';
import { BrowserWindow, webContents, type Event, type Input } from 'electron';
import { once } from 'node:events';

/** Longer than a window takes to open: one that doesn't come must not cost the others the keyboard. */
const LIMIT_MS = 2000;
/** A busy computer shows the window before its page is drawn; one that couldn't load has no field. */
const FIELD_LIMIT_MS = 10_000;

/**
 * Does what the keys would have done in the page, once something there has the focus. Each comes by itself,
 * as it may move the focus or draw what the next one is for.
 */
const TYPE = `async (keys) => {
  if (document.activeElement === document.body) {
    await new Promise((resolve) => {
      addEventListener('focusin', resolve, { once: true });
      setTimeout(resolve, ${FIELD_LIMIT_MS});
    });
  }
  for (const key of keys) {
    const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    if (document.activeElement.dispatchEvent(press)) {
      if (key === 'Backspace') document.execCommand('delete');
      else if ([...key].length === 1) document.execCommand('insertText', false, key);
    }
    await scheduler.yield();
  }
}`;

let stopLast = (): void => {};

/**
 * For a window that somebody has just asked for. Until it has the keyboard, what they type for it would press
 * buttons in the page where the keyboard still is. Answers how to type it in the window, once that is shown.
 */
export function keepKeys(): (window: BrowserWindow) => Promise<void> {
  stopLast();
  const keys = new EarlyKeys();
  keys.expect();
  const keep = (event: Event, press: Input): void => {
    if (!event.defaultPrevented && keys.keep(press)) event.preventDefault();
  };
  // Also in the window's own page: a key that it gets by itself would overtake those before it. Whoever types
  // in another app does so until the window has the keyboard.
  const pages = BrowserWindow.getFocusedWindow() ? webContents.getAllWebContents() : [];
  for (const page of pages) page.on('before-input-event', keep);
  const stop = (): void => {
    clearTimeout(limit);
    for (const page of pages) page.off('before-input-event', keep);
  };
  const limit = setTimeout(stop, LIMIT_MS);
  stopLast = stop;

  return async (window) => {
    window.once('closed', stop);
    if (!window.isFocused()) await once(window, 'focus');
    for (let typed = keys.drain(); typed.length > 0; typed = keys.drain()) {
      const script = `(${TYPE})(${JSON.stringify(typed)})`;
      // The keys may have closed it.
      await window.webContents.executeJavaScript(script).catch(() => undefined);
      if (window.isDestroyed()) break;
    }
    keys.take();
    stop();
  };
}
