/**
 * The project's own `electron` module: what the app uses of Electron, on Node and an installed
 * Chromium. Unit tests use it without a browser.
 */
import './core/app/app-controls';
import './core/engine-watch';
import './core/node-requests';
import './core/window-controls';
import { connectWindows } from './system';
import { app } from './core/app/app';
import { BrowserWindow } from './core/windows/browser-window';
import { focusedWindow, windowsByAge } from './core/windows/window-stack';

connectWindows({
  focusedWindow: () => (focusedWindow() ?? undefined) as Electron.BrowserWindow | undefined,
  focusedPage: () => focusedWindow()?.focusedPage.asElectron(),
  allWindows: () => windowsByAge() as unknown as Electron.BrowserWindow[],
  quit: () => app.quit(),
});

export * from './system';
export { app, BrowserWindow };
export { autoUpdater } from './core/app/auto-updater';
export { ipcMain } from './core/pages/ipc-main';
export { net } from './core/sessions/net';
export { Session, Session as session } from './core/sessions/session';
export { View } from './core/windows/view';
export { WebContents as webContents } from './core/pages/web-contents';
export { utilityProcess } from './core/utility-process';
export { WebContentsView } from './core/windows/web-contents-view';
