/**
 * The project's own `electron` module: what the app uses of Electron, on Node and an installed
 * Chromium. Unit tests use it without a browser.
 */
import './core/app-controls';
import './core/engine-watch';
import './core/window-controls';
import { connectWindows } from './system';
import { app } from './core/app';
import { BrowserWindow } from './core/browser-window';
import { focusedWindow, windowsByAge } from './core/window-stack';

connectWindows({
  focusedWindow: () => (focusedWindow() ?? undefined) as Electron.BrowserWindow | undefined,
  focusedPage: () => focusedWindow()?.focusedPage.asElectron(),
  allWindows: () => windowsByAge() as unknown as Electron.BrowserWindow[],
  quit: () => app.quit(),
});

export * from './system';
export { app, BrowserWindow };
export { BrowserWindow as BaseWindow };
export { ipcMain } from './core/ipc-main';
export { net } from './core/net';
export { Session, Session as session } from './core/session';
export { View } from './core/view';
export { WebContents as webContents } from './core/web-contents';
export { WebContentsView } from './core/web-contents-view';
