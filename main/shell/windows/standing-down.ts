import { isAlive, windowsOnTop } from '@main/shared/windows/stand';
import type { BrowserWindow } from 'electron';

const standingDown = new Set<BrowserWindow>();
const reasons = new Set<BrowserWindow>();

/** By then a window that was shown has the keyboard. */
const GIVEN_MS = 1000;

/** Takes the person's word for it: a window that is no longer to be on top doesn't go back there. */
export function setOnTop(window: BrowserWindow, isOnTop: boolean): void {
  standingDown.delete(window);
  window.setAlwaysOnTop(isOnTop);
}

/**
 * Until this window closes, or is left for another one, those that are on top stand with the others: it may not be
 * on top itself, and they would cover it.
 */
export function standDownFor(window: BrowserWindow, until: 'closed' | 'left' = 'closed'): void {
  reasons.add(window);
  for (const other of windowsOnTop()) {
    // On Windows it is on top for a moment, to get to the front.
    if (other === window) continue;
    other.setAlwaysOnTop(false);
    standingDown.add(other);
  }
  const end = (): void => {
    window.off('closed', end).off('blur', end);
    reasons.delete(window);
    if (reasons.size > 0) return;
    for (const other of standingDown) if (isAlive(other)) other.setAlwaysOnTop(true);
    standingDown.clear();
  };
  window.on('closed', end);
  if (until === 'closed') return;
  window.on('blur', end);
  // Beside another program, systems may refuse it the keyboard: then nobody leaves it, either.
  setTimeout(() => {
    if (isAlive(window) && !window.isFocused()) end();
  }, GIVEN_MS);
}
