import * as apiRequestIpc from '@main/ipc/api-request';
import { app, BrowserWindow } from 'electron';
import path from 'node:path';

/** The request proxy and one page of the app, without everything else. */
void app.whenReady().then(() => {
  apiRequestIpc.register();
  const preload = path.join(app.getAppPath(), 'preload/page.cjs');
  const window = new BrowserWindow({ webPreferences: { preload } });
  return window.loadFile(path.join(app.getAppPath(), 'renderer/requests/index.html'));
});
