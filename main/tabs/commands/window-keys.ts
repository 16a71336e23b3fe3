import type { WebContents } from 'electron';
import type { TabWindowParts } from '../parts';

/** The palette's and the tabs' own keys: they work wherever in the window the keyboard is. */
export function armWindowKeys(parts: TabWindowParts, page: WebContents): void {
  parts.commandPalette.armKeys(page);
  parts.tabKeys.armKeys(page);
  // What is left of the keys may be typed into an overlay that is about to open.
  parts.overlays.armEarlyKeys(page);
}
