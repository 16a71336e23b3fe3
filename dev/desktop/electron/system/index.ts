/**
 * The facilities of the system around the windows: menus, dialogs, notifications, power, displays...
 * They work without a browser. What the core hands in and asks for beside Electron's own names:
 * - `connectWindows(host)`: the focused window and page, for menu commands;
 * - `pressMenuKey(input)`: a key that neither `before-input-event` nor anybody else took;
 * - `noteUserInput()`: the person did something, so the computer isn't idle;
 * - `dock` belongs to `app.dock` on macOS only;
 * - `nativeTheme` raises "updated", after which pages show its `shouldUseDarkColors`.
 */
import './menu-controls';

export { clipboard, ClipboardItem } from './clipboard';
export { dialog } from './dialog';
export { dock } from './dock';
export { globalShortcut } from './global-shortcut';
export { Menu } from './menu';
export { MenuItem } from './menu-item';
export { pressMenuKey } from './menu-keys';
export { nativeImage } from './native-image';
export { nativeTheme } from './native-theme';
export { Notification } from './notification';
export { noteUserInput, powerMonitor } from './power-monitor';
export { safeStorage } from './safe-storage';
export { screen } from './screen';
export { shell } from './shell';
export { systemPreferences } from './system-preferences';
export { Tray } from './tray';
export { connectWindows } from './windows';
export type { WindowHost } from './windows';
