import type { BrowserWindow } from 'electron';

type Settled = 'shown' | 'fallback';

/**
 * Completes some time after the window was first shown, so that later work leaves the start alone.
 * Without a window to be seen it completes all the same.
 */
export function whenStartupSettles(
  getWindow: () => BrowserWindow | null,
  { settleMs = 10_000, fallbackMs = 60_000 } = {},
): Promise<Settled> {
  return new Promise((resolve) => {
    let isSettling = false;
    const settle = (reason: Settled): void => {
      if (isSettling) return;
      isSettling = true;
      clearTimeout(fallback);
      setTimeout(() => resolve(reason), settleMs).unref();
    };
    const fallback = setTimeout(() => settle('fallback'), fallbackMs).unref();
    const window = getWindow();
    if (!window || window.isDestroyed()) return;
    if (window.isVisible()) settle('shown');
    else window.once('show', () => settle('shown'));
  });
}
