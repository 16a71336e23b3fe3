import { app, BrowserWindow } from 'electron';

/*
 * What comes by itself takes the keyboard: the next key of somebody who types on would be its answer. So it
 * waits for a pause in the typing.
 */

const REST_MS = 1000;

let lastKeyAt = -Infinity;
let isEnding = false;
/** Those that wait look again whenever one of these has changed. */
const waiting = new Set<() => void>();

function lookAgain(): void {
  for (const look of [...waiting]) look();
}

/** Notes each key that is pressed in a page of the app, a held one once. To be called before there is a page. */
export function followTyping(): void {
  app.on('web-contents-created', (_event, page) => {
    page.on('before-input-event', (_press, { type, isAutoRepeat }) => {
      if (type === 'keyDown' && !isAutoRepeat) lastKeyAt = performance.now();
    });
  });
  app.on('browser-window-focus', lookAgain);
  app.on('before-quit', () => {
    isEnding = true;
    lookAgain();
  });
}

/**
 * For what comes by itself: a window, a tab that comes forward, a question. True once no key has been pressed
 * in the app for a second and no other program is in front, which `mayTakeFront` allows. False when the app
 * quits meanwhile: then there is nothing to show any more. What answers a press, a shortcut, the tray or a
 * notification comes at once, without asking here.
 */
export async function whenTypingRests({ mayTakeFront = false } = {}): Promise<boolean> {
  while (!isEnding) {
    const restsIn = lastKeyAt + REST_MS - performance.now();
    if (restsIn > 0) await change(restsIn);
    else if (mayTakeFront || BrowserWindow.getFocusedWindow()) return true;
    else await change();
  }
  return false;
}

/**
 * For a question that a press leads to, but not at once: whoever has typed on since would answer it. As
 * `whenTypingRests`.
 */
export async function whenAttentive(pressedAt: number): Promise<boolean> {
  return lastKeyAt <= pressedAt || whenTypingRests({ mayTakeFront: true });
}

function change(limitMs?: number): Promise<void> {
  return new Promise((resolve) => {
    const end = (): void => {
      clearTimeout(limit);
      waiting.delete(end);
      resolve();
    };
    const limit = limitMs === undefined ? undefined : setTimeout(end, limitMs);
    waiting.add(end);
  });
}
