import { app, type BrowserWindow, type Event } from 'electron';
import { nextAfterHiding } from './stand';

/** What becomes of a main window that somebody closes. */
export type CloseAction = 'hide' | 'minimize' | 'quit';

/** Does what closing one of the main windows means at this moment. */
export function applyCloseAction(
  event: Event,
  window: BrowserWindow,
  action: CloseAction,
  requestQuit: () => Promise<unknown>,
): void {
  // The quit that is under way closes it.
  if (app.mustQuit) return;
  event.preventDefault();
  if (action === 'quit') void quitThrough(window, requestQuit);
  else if (action === 'minimize') window.minimize();
  else hideWindow(window);
}

/**
 * Whoever quits this way is asked, too, about what would be lost. From then on the window is out of
 * sight; it ends with the others when its page has saved.
 */
export async function quitThrough(
  window: BrowserWindow,
  requestQuit: () => Promise<unknown>,
): Promise<void> {
  await requestQuit();
  if (app.mustQuit && !window.isDestroyed()) hideWindow(window);
}

/** Hides the window; a full-screen one would leave its empty screen behind. */
export function hideWindow(window: BrowserWindow): void {
  if (window.isFullScreen()) {
    // Windows tells it within the call, before the window has left.
    window.once('leave-full-screen', () => {
      setImmediate(() => {
        if (!window.isDestroyed()) hideWindow(window);
      });
    });
    window.setFullScreen(false);
    return;
  }
  const next = nextAfterHiding(window);
  window.hide();
  // The dock keeps the app on macOS.
  if (process.platform !== 'darwin') window.setSkipTaskbar(true);
  if (!app.mustQuit) next?.focus();
}
