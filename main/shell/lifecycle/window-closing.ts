import { app, type BrowserWindow, type Event } from 'electron';
import type { CloseAction } from '../contexts';

/** Does what closing one of the main windows means at this moment. */
export function applyCloseAction(event: Event, window: BrowserWindow, action: CloseAction): void {
  if (app.mustQuit) return;
  if (action === 'quit') {
    app.mustQuit = true;
    app.quit();
    return;
  }
  event.preventDefault();
  if (action === 'minimize') window.minimize();
  else hideWindow(window);
}

/** Hides the window; a full-screen one would leave its empty screen behind. */
export function hideWindow(window: BrowserWindow): void {
  if (window.isFullScreen()) {
    window.once('leave-full-screen', () => {
      if (!window.isDestroyed()) hideWindow(window);
    });
    window.setFullScreen(false);
    return;
  }
  window.hide();
  // The dock keeps the app on macOS.
  if (process.platform !== 'darwin') window.setSkipTaskbar(true);
}
