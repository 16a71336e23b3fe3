import type { ArgsOf } from '@common/bridge/by-channel';
import type { MessageChannel, WireMessages } from '@common/bridge/wire';
import type { IpcContext } from '@main/shell/contexts';
import { setAutoLaunch } from '@main/shell/lifecycle/login-item';
import { hideWindow, quitThrough } from '@main/shared/windows/closing';
import { doubleClickTitleBar, setMaximized, toggleMaximized } from '@main/shell/windows/maximizing';
import { fitEveryDisplay, keepVisible } from '@main/shared/windows/placement';
import { setOnTop } from '@main/shared/windows/in-sight';
import { WindowDrags } from '@main/shell/windows/window-drags';
import { BrowserWindow } from 'electron';
import { handle, listen } from '@main/shared/registration';

type Context = Pick<
  IpcContext,
  | 'closeActionFor'
  | 'logger'
  | 'noteHiddenWhileEditing'
  | 'platformString'
  | 'requestUserQuit'
  | 'timerAppWindow'
  | 'trayHandler'
>;

/** What the pages of frameless windows ask of their own window. */
export function register(context: Context): void {
  const { logger, platformString: platform } = context;
  const note = (message: string, component = 'Window', data?: unknown): void =>
    logger.log('INFO', component, message, data);
  const drags = new WindowDrags();

  control('window-minimize', (window) => {
    note('Window minimized via IPC');
    window.minimize();
  });
  control('window-maximize', (window) => {
    note('Window maximized via IPC');
    setMaximized(window, true);
  });
  control('window-unmaximize', (window) => {
    note('Window unmaximized via IPC');
    setMaximized(window, false);
  });
  control('window-toggle-maximize', toggleMaximized);
  control('window-titlebar-double-click', (window) => doubleClickTitleBar(window, platform));
  control('window-drag-start', (window) => drags.start(window));
  control('window-drag-move', (window, offset) => drags.move(window, offset));
  control('window-drag-end', (window) => drags.end(window));
  control('window-close', (window) => closeMainWindow(context, window));
  control('window-minimize-to-tray', (window) => {
    note('Window explicitly minimized to tray via IPC');
    hideWindow(window);
  });

  control('window-set-skip-taskbar', (window, skip) => window.setSkipTaskbar(skip));
  control('window-set-size', (window, width, height) => {
    note('Window size changed', 'CompactMode', { width, height });
    window.setSize(width, height);
  });
  control('window-set-resizable', (window, resizable) => {
    note(`Window resizable set to ${resizable}`, 'CompactMode', { resizable });
    window.setResizable(resizable);
  });
  control('window-set-min-size', (window, wantedWidth, wantedHeight) => {
    const { width, height } = fitEveryDisplay({ width: wantedWidth, height: wantedHeight });
    window.setMinimumSize(width, height);
  });
  control('window-ensure-visible', keepVisible);
  control('window-set-button-visibility', (window, visible) => {
    if (platform === 'darwin') window.setWindowButtonVisibility(visible);
  });

  const windowOf = BrowserWindow.fromWebContents;
  handle('window-get-bounds', ({ sender }) => windowOf(sender)?.getBounds() ?? null);
  handle('window-get-position', ({ sender }) => {
    const [x, y] = windowOf(sender)?.getPosition() ?? [];
    return x === undefined || y === undefined ? null : [x, y];
  });
  handle('window-is-maximized', ({ sender }) => windowOf(sender)?.isMaximized() ?? false);

  listen('window-set-always-on-top', (_event, isOnTop) => {
    if (context.timerAppWindow) setOnTop(context.timerAppWindow, isOnTop);
  });
  listen('tray-set-title', (_event, title) => context.trayHandler?.setTitle(title));
  handle('window-set-auto-launch', (_event, launch) => setAutoLaunch(launch, logger));
  handle('get-platform', () => ({
    platform,
    isMac: platform === 'darwin',
    isWindows: platform === 'win32',
    isLinux: platform === 'linux',
  }));
}

/** Hears a message for the window of the page that sent it. */
function control<Channel extends MessageChannel>(
  channel: Channel,
  act: (window: BrowserWindow, ...args: ArgsOf<WireMessages, Channel>) => void,
): void {
  listen(channel, (event, ...args) => {
    const window = event && BrowserWindow.fromWebContents(event.sender);
    if (window) act(window, ...args);
  });
}

function closeMainWindow(context: Context, window: BrowserWindow): void {
  const action = context.closeActionFor(window);
  if (action === 'minimize') {
    window.minimize();
    return;
  }
  if (action === 'quit') {
    context.logger.log('INFO', 'Window', 'Main TabWindow close via IPC, quitting application');
    void quitThrough(window, context.requestUserQuit);
    return;
  }
  context.logger.log('INFO', 'Window', 'Window close via IPC, hiding to tray');
  hideWindow(window);
  context.noteHiddenWhileEditing(window);
}
