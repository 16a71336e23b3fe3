import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import type { WindowRequest } from './requests';

/*
 * Who lies above whom, and who has the keyboard after whom. That it is seen is up to `in-sight.ts`.
 */

/** How a window stands to the others. */
export type Stand = Pick<BrowserWindowConstructorOptions, 'parent' | 'modal' | 'alwaysOnTop'>;

export function isAlive(window: BrowserWindow | null | undefined): window is BrowserWindow {
  return window != null && !window.isDestroyed();
}

/** Linux calls a minimised window visible. */
export function isInSight(window: BrowserWindow | null | undefined): window is BrowserWindow {
  return isAlive(window) && window.isVisible() && !window.isMinimized();
}

const notices = new WeakSet<BrowserWindow>();

/** Lays a notice over everything. It sits in a corner and stands in no other window's way. */
export function standAsNotice(window: BrowserWindow): void {
  notices.add(window);
  window.setAlwaysOnTop(true, 'pop-up-menu');
}

export function windowsOnTop(): BrowserWindow[] {
  return BrowserWindow.getAllWindows().filter(
    (window) => window.isAlwaysOnTop() && isInSight(window) && !notices.has(window),
  );
}

/** A question of the app: it holds back its parent, else it lies above everything. */
export function askOver(parent: BrowserWindow | null): Stand {
  if (!parent) return { alwaysOnTop: true };
  if (process.platform !== 'darwin') return { parent, modal: true };
  // There it hangs on its parent as a sheet, of which nothing tells that it has the keyboard.
  return windowsOnTop().some((window) => window !== parent)
    ? { alwaysOnTop: true }
    : { parent: lastSheetOf(parent), modal: true };
}

const sheetsOf = (window: BrowserWindow): BrowserWindow[] =>
  window.getChildWindows().filter((child) => child.isModal() && child.isVisible());

/** A window carries one sheet, and keeps the next one back until that is gone: a sheet takes it instead. */
function lastSheetOf(window: BrowserWindow): BrowserWindow {
  const [sheet] = sheetsOf(window);
  return sheet ? lastSheetOf(sheet) : window;
}

/** The window that had the keyboard when another one began to end. */
const keyboardAt = new WeakMap<BrowserWindow, BrowserWindow | null>();

const noteKeyboard = (ending: BrowserWindow): void =>
  void keyboardAt.set(ending, BrowserWindow.getFocusedWindow());

/** The window that had the keyboard when another one came by itself. */
const interrupted = new WeakMap<BrowserWindow, BrowserWindow>();
/** Nobody leaves these by themselves: the keyboard goes to one that comes. */
const pushedAside = new WeakSet<BrowserWindow>();

/** For a window that comes by itself, right before it shows: whoever types elsewhere goes on there after it. */
export function comeBetween(window: BrowserWindow): void {
  const holder = BrowserWindow.getFocusedWindow();
  // The holder may have interrupted this one before: they would wait for each other. A press may have brought
  // this one forward meanwhile: then it is the holder.
  if (!holder || holder === window || waitsFor(holder, window)) return;
  interrupted.set(window, holder);
  pushedAside.add(holder);
}

/** For a window that stays open: who has left it by themselves doesn't come back to where they typed before it. */
export function forgetInterrupted(window: BrowserWindow): void {
  // Its own end takes the keyboard away from it, too.
  if (!pushedAside.delete(window) && !keyboardAt.has(window)) interrupted.delete(window);
}

function waitsFor(one: BrowserWindow, other: BrowserWindow): boolean {
  const holder = interrupted.get(one);
  return holder !== undefined && (holder === other || waitsFor(holder, other));
}

/** The one that had the keyboard may have come by itself, too, and be gone by now. */
function interruptedBy(window: BrowserWindow): BrowserWindow | undefined {
  const holder = interrupted.get(window);
  return holder && !isAlive(holder) ? interruptedBy(holder) : holder;
}

/** For a window that hides instead of ending: who typed when it came by itself, and goes on after it. */
export function nextAfterHiding(window: BrowserWindow): BrowserWindow | undefined {
  // A close that only hides it is no end.
  keyboardAt.delete(window);
  const holder = window.isFocused() ? interruptedBy(window) : undefined;
  return isInSight(holder) ? holder : undefined;
}

/**
 * Whoever typed when a window came by itself has the keyboard again at its end.
 *
 * Everywhere but on macOS, the end of a modal child takes the keyboard to its parent, also from somebody who
 * types in another window by then. That one gets it back. Windows brings another program to the front first,
 * since the parent is still blocked when its child goes.
 */
export function followModalEnds(): void {
  app.on('browser-window-created', (_event, window) => {
    const parent = window.getParentWindow();
    const handsToParent = process.platform !== 'darwin' && window.isModal();
    const focus = (holder: BrowserWindow | null | undefined): void => {
      if (isAlive(holder)) holder.focus();
    };
    window.on('close', () => noteKeyboard(window));
    window.once('closed', () => {
      const holder = keyboardAt.get(window);
      const before = interruptedBy(window);
      if (holder === window && isInSight(before) && before !== parent) focus(before);
      else if (!handsToParent) return;
      else if (holder !== window) focus(holder);
      else if (process.platform === 'win32') {
        setImmediate(() => focus(isAlive(parent) ? lastSheetOf(parent) : null));
      }
    });
  });
}

/**
 * Ends a window at once. A modal one lets go of its parent first: macOS would block that for good, and on Windows
 * another program would show for a moment.
 */
export function endWindow(window: BrowserWindow): void {
  if (window.isDestroyed()) return;
  noteKeyboard(window);
  if (window.isModal() && letsGoFirst(window)) window.hide();
  window.destroy();
}

/** To hide and to destroy one counts twice on Windows, and would free a parent that has another. */
function letsGoFirst(window: BrowserWindow): boolean {
  if (process.platform !== 'win32') return process.platform === 'darwin';
  const parent = window.getParentWindow();
  return !parent || sheetsOf(parent).every((sheet) => sheet === window);
}

/** A modal child; over a window that is always on top, one beside it. */
export function standOver(anchor: BrowserWindow | null): Stand {
  if (anchor && !anchor.isAlwaysOnTop()) return askOver(anchor);
  return { alwaysOnTop: anchor !== null || windowsOnTop().length > 0 };
}

/** The window of the page that asked, when it can have the new window as its child. */
export function parentFor({ fromRenderer, parentWindow }: WindowRequest): BrowserWindow | null {
  if (!fromRenderer || !isAlive(parentWindow) || parentWindow.isAlwaysOnTop()) return null;
  return parentWindow;
}

/** For main windows, which can be out of the taskbar, there is `bringForward`. */
export function bringToFront(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}

/** The first that can carry a prompt; without one the app comes to the front for it. */
export function visibleParentWindow(
  ...windows: (BrowserWindow | null | undefined)[]
): BrowserWindow | null {
  const parent = windows.find(isInSight);
  if (!parent) app.focus({ steal: true });
  return parent ?? null;
}

/** Shows a main window that was minimised, or hidden and out of the taskbar. */
export function bringForward(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  if (!window.isVisible()) {
    if (process.platform !== 'darwin') window.setSkipTaskbar(false);
    window.show();
  }
  window.focus();
}

/**
 * Has `handBack` run once the window has closed, if it had the keyboard then. One that closes by itself, while
 * somebody types elsewhere, takes nothing away from there.
 */
export function handBackKeyboard(window: BrowserWindow, handBack: () => void): void {
  window.once('closed', () => {
    if (keyboardAt.get(window) === window && !app.mustQuit) handBack();
  });
}
