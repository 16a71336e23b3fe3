import type { UpdateInfo } from '@common/updates/records';
import { whenTypingRests } from '@main/shared/typing-rest';
import { isInSight } from '@main/shared/windows/stand';
import { app, BrowserWindow } from 'electron';
import type { SmallWindows } from '../windows/small-windows';
import { primaryWindow, tabWindowOf, timerWindowOf } from './main-windows';
import type { RunningApp } from './running-app';

/** Tells the user of an offered update, also when they are in another app, where it takes no key from them. */
export function createUpdateAttention(
  running: RunningApp,
  smallWindows: Pick<SmallWindows, 'showUpdateWindow' | 'settingsWindow'>,
) {
  let stopFlash = (): void => {};

  function flash(window: BrowserWindow): void {
    stopFlash();
    stopFlash = () => {
      app.off('browser-window-focus', stopFlash);
      if (!window.isDestroyed()) window.flashFrame(false);
    };
    app.once('browser-window-focus', stopFlash);
    window.flashFrame(true);
  }

  async function show(update: UpdateInfo): Promise<void> {
    if (!BrowserWindow.getFocusedWindow()) {
      const visible = [
        smallWindows.settingsWindow,
        primaryWindow(running),
        timerWindowOf(running),
        tabWindowOf(running),
      ].find(isInSight);
      if (process.platform === 'darwin') app.dock?.bounce('informational');
      else if (visible) flash(visible);
      if (!visible) return smallWindows.showUpdateWindow({ unasked: 'inactive' });
    }
    // A newer offer shows itself.
    if ((await whenTypingRests()) && running.offeredUpdate === update) {
      smallWindows.showUpdateWindow({ unasked: 'active' });
    }
  }

  return function offerUpdate(update: UpdateInfo): void {
    running.offeredUpdate = update;
    show(update).catch((error: unknown) => {
      const data = { error: String(error) };
      running.logger.log('ERROR', 'Updater', 'The update could not be shown', data);
    });
  };
}
