import { getWindowIconPath } from '@main/shared/app-icon';
import { setupWindowCSP } from '../../content-policy';
import { WINDOW_DIMENSIONS } from '@main/shared/windows/dimensions';
import { placeOver } from '@main/shared/windows/placement';
import { askOver } from '@main/shared/windows/stand';
import { BrowserWindow, type Rectangle } from 'electron';

/** Height of the shell page's own bar. */
const BAR_HEIGHT = 56;

/** Where the page from outside lies in the dialog. */
export function viewBoundsIn(dialog: BrowserWindow): Rectangle {
  const { width, height } = dialog.getContentBounds();
  return { x: 0, y: BAR_HEIGHT, width, height: height - BAR_HEIGHT };
}

/** The dialog's frame. Its page lies around pages from outside, so it gets no bridge. */
export function createDialogWindow(parent: BrowserWindow, backgroundColor: string): BrowserWindow {
  const window = new BrowserWindow({
    ...placeOver(parent, WINDOW_DIMENSIONS.ADD_ACCOUNT),
    title: 'Add Lumivane Account',
    icon: getWindowIconPath(),
    backgroundColor,
    ...askOver(parent),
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
