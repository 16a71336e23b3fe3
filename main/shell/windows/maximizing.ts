import type { Platform } from '@common/shell/records';
import { sendToPage } from '@main/shared/registration';
import { systemPreferences, type BrowserWindow } from 'electron';

/** Its page draws the button for the other state. */
export function setMaximized(window: BrowserWindow, maximized: boolean): void {
  if (maximized) window.maximize();
  else window.unmaximize();
  sendToPage(window.webContents, maximized ? 'window-maximized' : 'window-unmaximized');
}

export function toggleMaximized(window: BrowserWindow): void {
  setMaximized(window, !window.isMaximized());
}

/** Does what the user wants of a double click on a title bar; macOS lets them choose. */
export function doubleClickTitleBar(window: BrowserWindow, platform: Platform): void {
  const action = platform === 'darwin' ? macAction() : 'Maximize';
  if (action === 'None') return;
  if (action === 'Minimize') window.minimize();
  else toggleMaximized(window);
}

function macAction(): string {
  try {
    return systemPreferences.getUserDefault('AppleActionOnDoubleClick', 'string') || 'Maximize';
  } catch {
    return 'Maximize';
  }
}
