import { isAlive, windowsOnTop } from '@main/shared/windows/stand';
import type { BrowserWindow } from 'electron';

const standingDown = new Set<BrowserWindow>();
const reasons = new Set<BrowserWindow>();

/**
 * Until this window closes, those that are on top stand with the others: it may not be on top itself,
 * and they would cover it.
 */
export function standDownFor(window: BrowserWindow): void {
  reasons.add(window);
  for (const other of windowsOnTop()) {
    other.setAlwaysOnTop(false);
    standingDown.add(other);
  }
  window.once('closed', () => {
    reasons.delete(window);
    if (reasons.size > 0) return;
    for (const other of standingDown) if (isAlive(other)) other.setAlwaysOnTop(true);
    standingDown.clear();
  });
}
