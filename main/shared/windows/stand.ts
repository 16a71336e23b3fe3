import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron';
import type { WindowRequest } from './requests';

/** How a window stands to the others. */
export type Stand = Pick<BrowserWindowConstructorOptions, 'parent' | 'modal' | 'alwaysOnTop'>;

export function isAlive(window: BrowserWindow | null | undefined): window is BrowserWindow {
  return window != null && !window.isDestroyed();
}

/** A modal child. A window that is always on top would cover one, so there it is on top itself. */
export function standOver(anchor: BrowserWindow | null): Stand {
  if (!anchor) return {};
  return anchor.isAlwaysOnTop() ? { alwaysOnTop: true } : { parent: anchor, modal: true };
}

/** The window of the page that asked, when it can have the new window as its child. */
export function parentFor({ fromRenderer, parentWindow }: WindowRequest): BrowserWindow | null {
  if (!fromRenderer || !isAlive(parentWindow) || parentWindow.isAlwaysOnTop()) return null;
  return parentWindow;
}

export function bringToFront(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}
