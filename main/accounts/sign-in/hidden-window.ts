import { remotePagePreferences } from '@main/accounts/remote-page';
import { sessionManager } from '@main/accounts/session-manager';
import { BrowserWindow } from 'electron';

/** A window that nobody sees, signed in as the account; its pages get nothing of the app. */
export function openHiddenWindow(accountUuid: string): BrowserWindow {
  const window = new BrowserWindow({
    show: false,
    webPreferences: remotePagePreferences(sessionManager.getAccountSession(accountUuid)),
  });
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  return window;
}
