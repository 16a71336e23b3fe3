import type { BrowserWindow } from 'electron';

// Electron answers a window's background colour without its transparency, so it is noted here.
const transparentWindows = new WeakSet<BrowserWindow>();

/** A change of theme leaves the background of this window alone. */
export function keepTransparentBackground(window: BrowserWindow): void {
  transparentWindows.add(window);
}

export function keepsTransparentBackground(window: BrowserWindow): boolean {
  return transparentWindows.has(window);
}
