import { app } from 'electron';
import type { SmallWindows } from '../windows/small-windows';
import { tabWindowOf, timerWindowOf } from './main-windows';
import type { RunningApp } from './running-app';

interface ActivationOptions {
  smallWindows: Pick<SmallWindows, 'isQuickWindowOpen'>;
  openTimerWindow: () => Promise<unknown>;
  openTabWindow: () => Promise<void>;
}

/** A click on the app in the dock of macOS, where the app lives on without windows. */
export function installActivation(
  running: RunningApp,
  { smallWindows, openTimerWindow, openTabWindow }: ActivationOptions,
): void {
  let isOpening = false;

  async function openAgain(): Promise<void> {
    if (!running.capabilities.tabs) {
      await openTimerWindow().catch(() => undefined);
      return;
    }
    if (isOpening) return;
    isOpening = true;
    try {
      await openTabWindow();
    } catch (error) {
      running.logger.log('ERROR', 'App', 'Failed to recreate the main window on activate', {
        error: String(error),
      });
    } finally {
      isOpening = false;
    }
  }

  app.on('activate', () => {
    // Then it is another start.
    if (app.mustQuit) return;
    // It was activated for that window.
    if (smallWindows.isQuickWindowOpen()) return;
    const tabWindow = tabWindowOf(running);
    const timerWindow = timerWindowOf(running);
    running.logger.log('INFO', 'App', 'Application activated', {
      hasTabWindow: tabWindow !== null,
      hasTimerApp: timerWindow !== null,
      platform: process.platform,
    });

    if (running.capabilities.documentEditorIsPrimary) {
      running.documentEditorWindowManager?.show();
      return;
    }
    const window = tabWindow ?? timerWindow;
    if (window) {
      window.show();
      window.focus();
    } else {
      void openAgain();
    }
  });
}
