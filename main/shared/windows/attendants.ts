import { app, BrowserWindow } from 'electron';

/*
 * Windows that only serve the others, like a notice in the corner of the screen: nobody sees an app that
 * has no other windows, nor can end it.
 */

const attendants = new WeakMap<BrowserWindow, () => void>();

/** Calls `end` once every other window is closed, so that the app can end with them. */
export function attendOthers(window: BrowserWindow, end: () => void): void {
  attendants.set(window, end);
}

/** From now on it is a window like the others. */
export function standAlone(window: BrowserWindow): void {
  attendants.delete(window);
}

/** A window that the app goes on for, beside this one. */
const hasOtherWindows = (than?: BrowserWindow): boolean =>
  BrowserWindow.getAllWindows().some((other) => other !== than && !attendants.has(other));

/** Runs once the app has such a window beside this one. */
export function whenOthersExist(window: BrowserWindow, run: () => void): void {
  if (hasOtherWindows(window)) run();
  // What the new window is for is known only after its creation.
  else app.once('browser-window-created', () => setImmediate(() => whenOthersExist(window, run)));
}

export function followLastWindow(): void {
  const endAttendants = (): void => {
    if (hasOtherWindows()) return;
    for (const window of BrowserWindow.getAllWindows()) attendants.get(window)?.();
  };
  app.on('browser-window-created', (_event, window) => {
    window.once('closed', () => setImmediate(endAttendants));
  });
}
