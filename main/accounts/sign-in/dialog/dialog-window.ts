import { getWindowIconPath } from '@main/shared/app-icon';
import { setupWindowCSP } from '@main/shell/windows/content-policy';
import { WINDOW_DIMENSIONS } from '@main/shell/settings/constants';
import { positionOver } from '@main/shared/windows/placement';
import { BrowserWindow } from 'electron';

const SIZE = WINDOW_DIMENSIONS.ADD_ACCOUNT;
/** Height of the shell page's own bar. */
const BAR_HEIGHT = 56;

export const VIEW_BOUNDS = {
  x: 0,
  y: BAR_HEIGHT,
  width: SIZE.width,
  height: SIZE.height - BAR_HEIGHT,
};

/** The dialog's frame. Its page lies around pages from outside, so it gets no bridge. */
export function createDialogWindow(parent: BrowserWindow, backgroundColor: string): BrowserWindow {
  const window = new BrowserWindow({
    ...SIZE,
    ...positionOver(parent, SIZE.width, SIZE.height),
    title: 'Add Lumivane Account',
    icon: getWindowIconPath(),
    backgroundColor,
    parent,
    modal: true,
    show: false,
    resizable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    ...(process.platform === 'darwin'
      ? { titleBarStyle: 'hidden', trafficLightPosition: { x: -20, y: -20 } }
      : { frame: false }),
    autoHideMenuBar: true,
    webPreferences: { contextIsolation: true, nodeIntegration: false, sandbox: true },
  });
  setupWindowCSP(window);
  return window;
}
