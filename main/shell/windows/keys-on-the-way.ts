import { isPasteChord } from '@common/tabs/key-commands';
import { isTyped } from '@main/shared/typed-key';
import { isInSight } from '@main/shared/windows/stand';
import { BrowserWindow, clipboard, webContents, type Event, type Input } from 'electron';
import { once } from 'node:events';

/** Longer than even a busy computer takes. A window that doesn't come must not cost the others the keyboard. */
const OPENING_MS = 10_000;
/** Nor may one that is shown and doesn't take the keys. */
const TAKING_MS = 3000;

let stopLast = (): void => {};

/** What a press of the paste keys stands for among the others. Who holds the text may never hand it over. */
const copiedText = async (): Promise<{ pasted: string }> => ({
  pasted: await Promise.race([
    clipboard.readText().catch(() => ''),
    new Promise<string>((resolve) => setTimeout(resolve, TAKING_MS, '')),
  ]),
});

/**
 * For a window that somebody has just asked for. Until it has the keyboard, what they type for it would press
 * buttons in the page where the keyboard still is. Answers how to type it in the window, once that is shown.
 */
export function keepKeys(asked: BrowserWindow): (window: BrowserWindow) => Promise<void> {
  stopLast();
  const asker = BrowserWindow.getFocusedWindow();
  /** Whoever turns to one of them writes there. Those that come meanwhile take the keyboard by themselves. */
  const others = BrowserWindow.getAllWindows().filter((one) => one !== asker && isInSight(one));
  /** An asker that closes leaves the keyboard to a window that nobody has chosen. */
  const isElsewhere = (): boolean =>
    isInSight(asker) && others.some((window) => window === BrowserWindow.getFocusedWindow());
  const kept: (string | ReturnType<typeof copiedText>)[] = [];
  const keep = (event: Event, press: Input): void => {
    if (event.defaultPrevented || press.type !== 'keyDown' || isElsewhere()) return;
    if (press.key === 'Escape' && kept.length === 0) {
      // They don't want it after all, and go on where they were.
      event.preventDefault();
      stop();
      asked.close();
      return;
    }
    const isForIt = isTyped(press);
    if (isForIt) kept.push(press.key);
    else if (isPasteChord(press, process.platform === 'darwin')) kept.push(copiedText());
    // A command would send the form where the keyboard still is, or half of the text here.
    if (isForIt || press.control || press.meta) event.preventDefault();
  };
  // Also in the window's own page: a key that it gets by itself would overtake those before it. Whoever types
  // in another app does so until the window has the keyboard.
  const pages = asker ? webContents.getAllWebContents() : [];
  for (const page of pages) page.on('before-input-event', keep);
  const free = (freed = pages): void => {
    for (const page of freed) page.off('before-input-event', keep);
  };
  const stop = (): void => free();
  const limit = setTimeout(stop, OPENING_MS);
  asked.once('closed', stop);
  stopLast = stop;

  return async (window) => {
    clearTimeout(limit);
    const otherPages = pages.filter((page) => page !== window.webContents);
    setTimeout(() => free(otherPages), TAKING_MS);
    if (!window.isFocused()) await once(window, 'focus');
    for (let typed = 0; typed < kept.length;) {
      const next = kept.slice(typed);
      typed = kept.length;
      const keys = JSON.stringify(await Promise.all(next));
      // They may close it.
      if (window.isDestroyed()) break;
      await window.webContents.executeJavaScript(`typeEarlyKeys(${keys})`).catch(() => undefined);
    }
    stop();
  };
}
