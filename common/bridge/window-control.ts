import type { WindowBounds } from '../settings/records';
import type { Outcome, PlatformInfo } from '../shell/records';
import { eventWithSender, message, request, typed } from './operation';

/** The calling page's own window, unless a line says otherwise. */
export const windowControl = {
  minimizeWindow: message('window-minimize'),
  maximizeWindow: message('window-maximize'),
  unmaximizeWindow: message('window-unmaximize'),
  closeWindow: message('window-close'),
  minimizeToTray: message('window-minimize-to-tray'),
  setWindowSize: message('window-set-size', typed<(width: number, height: number) => void>()),
  setWindowResizable: message('window-set-resizable', typed<(resizable: boolean) => void>()),
  setWindowMinSize: message(
    'window-set-min-size',
    typed<(width: number, height: number) => void>(),
  ),
  getWindowBounds: request('window-get-bounds', typed<() => WindowBounds | null>()),
  getWindowPosition: request('window-get-position', typed<() => [x: number, y: number] | null>()),
  ensureWindowVisible: message('window-ensure-visible'),
  /** The macOS window buttons. */
  setWindowButtonVisibility: message(
    'window-set-button-visibility',
    typed<(visible: boolean) => void>(),
  ),
  isMaximized: request('window-is-maximized', typed<() => boolean>()),
  onMaximized: eventWithSender('window-maximized'),
  onUnmaximized: eventWithSender('window-unmaximized'),
  setTrayTitle: message('tray-set-title', typed<(title: string) => void>()),
  getPlatform: request('get-platform', typed<() => PlatformInfo>()),
  /** The Timer window, whichever page asks. */
  setAlwaysOnTop: message('window-set-always-on-top', typed<(onTop: boolean) => void>()),
  setAutoLaunch: request('window-set-auto-launch', typed<(launch: boolean) => Outcome>()),
  setSkipTaskbar: message('window-set-skip-taskbar', typed<(skip: boolean) => void>()),
};
