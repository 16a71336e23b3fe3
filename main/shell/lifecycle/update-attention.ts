import type { UpdateInfo } from '@common/updates/records';
import { app, BrowserWindow } from 'electron';
import type { SmallWindows } from '../windows/small-windows';
import { primaryWindow, tabWindowOf, timerWindowOf } from './main-windows';
import type { RunningApp } from './running-app';

/** Tells the user of an offered update, also when they are in another app. */
export function createUpdateAttention(
  running: RunningApp,
  smallWindows: Pick<SmallWindows, 'showUpdateWindow' | 'settingsWindow' | 'updateWindow'>,
) {
  let stopFlash = (): void => {};

  function flash(window: BrowserWindow): void {
    stopFlash();
    const { updateWindow } = smallWindows;
    stopFlash = () => {
      stopFlash = () => {};
      window.off('focus', stop);
      updateWindow?.off('focus', stop);
      updateWindow?.off('closed', stop);
      if (!window.isDestroyed()) window.flashFrame(false);
    };
    const stop = (): void => stopFlash();
    window.once('focus', stop);
    updateWindow?.once('focus', stop);
    updateWindow?.once('closed', stop);
    window.flashFrame(true);
  }

  function drawAttention(): void {
    if (BrowserWindow.getFocusedWindow()) return;
    if (process.platform === 'darwin') {
      app.dock?.bounce('informational');
      return;
    }
    const visible = [
      smallWindows.settingsWindow,
      primaryWindow(running),
      timerWindowOf(running),
      tabWindowOf(running),
    ].find((window) => window && !window.isDestroyed() && window.isVisible());
    if (visible) flash(visible);
  }

  return function offerUpdate(update: UpdateInfo): void {
    running.offeredUpdate = update;
    try {
      smallWindows.showUpdateWindow();
      drawAttention();
    } catch (error) {
      const data = { error: String(error) };
      running.logger.log('ERROR', 'Updater', 'The update could not be shown', data);
    }
  };
}
