import { windowHost } from './windows';

export type MenuRole = NonNullable<Electron.MenuItemConstructorOptions['role']>;

interface RoleDefinition {
  label: string | (() => string);
  accelerator?: string | (() => string | undefined);
  /** Pages handle the key themselves, so the menu only shows it. */
  keyBelongsToPage?: boolean;
  page?: (page: Electron.WebContents) => void;
  window?: (window: Electron.BrowserWindow) => void;
  always?: () => void;
}

const onMac = (): boolean => process.platform === 'darwin';
/** Those that went with the hidden app, and come back with it. */
let hiddenWindows: Electron.BrowserWindow[] = [];
const onWindows = (): boolean => process.platform === 'win32';

const definitions: Partial<Record<MenuRole, RoleDefinition>> = {
  about: { label: 'About', always: () => undefined },
  services: { label: 'Services' },
  hide: {
    label: 'Hide',
    accelerator: 'Command+H',
    always() {
      const visible = windowHost()
        .allWindows()
        .filter((window) => window.isVisible());
      hiddenWindows.push(...visible);
      for (const window of visible) window.hide();
    },
  },
  hideOthers: { label: 'Hide Others', accelerator: 'Command+Alt+H', always: () => undefined },
  unhide: {
    label: 'Show All',
    always() {
      const windows = hiddenWindows.filter((window) => !window.isDestroyed());
      hiddenWindows = [];
      for (const window of windows) window.show();
    },
  },
  quit: {
    label: () => (onWindows() ? 'Exit' : 'Quit'),
    accelerator: () => (onWindows() ? undefined : 'CommandOrControl+Q'),
    always: () => windowHost().quit(),
  },
  undo: {
    label: 'Undo',
    accelerator: 'CommandOrControl+Z',
    keyBelongsToPage: true,
    page: (page) => page.undo(),
  },
  redo: {
    label: 'Redo',
    accelerator: () => (onWindows() ? 'Control+Y' : 'Shift+CommandOrControl+Z'),
    keyBelongsToPage: true,
    page: (page) => page.redo(),
  },
  cut: {
    label: 'Cut',
    accelerator: 'CommandOrControl+X',
    keyBelongsToPage: true,
    page: (page) => page.cut(),
  },
  copy: {
    label: 'Copy',
    accelerator: 'CommandOrControl+C',
    keyBelongsToPage: true,
    page: (page) => page.copy(),
  },
  paste: {
    label: 'Paste',
    accelerator: 'CommandOrControl+V',
    keyBelongsToPage: true,
    page: (page) => page.paste(),
  },
  delete: { label: 'Delete', page: (page) => page.delete() },
  selectAll: {
    label: 'Select All',
    accelerator: 'CommandOrControl+A',
    keyBelongsToPage: true,
    page: (page) => page.selectAll(),
  },
  startSpeaking: { label: 'Start Speaking', always: () => undefined },
  stopSpeaking: { label: 'Stop Speaking', always: () => undefined },
  reload: { label: 'Reload', accelerator: 'CommandOrControl+R', page: (page) => page.reload() },
  forceReload: {
    label: 'Force Reload',
    accelerator: 'Shift+CommandOrControl+R',
    page: (page) => page.reloadIgnoringCache(),
  },
  toggleDevTools: {
    label: 'Toggle Developer Tools',
    accelerator: () => (onMac() ? 'Alt+Command+I' : 'Ctrl+Shift+I'),
    page: (page) => page.toggleDevTools(),
  },
  resetZoom: {
    label: 'Actual Size',
    accelerator: 'CommandOrControl+0',
    page: (page) => page.setZoomLevel(0),
  },
  zoomIn: {
    label: 'Zoom In',
    accelerator: 'CommandOrControl+Plus',
    page: (page) => page.setZoomLevel(page.getZoomLevel() + 0.5),
  },
  zoomOut: {
    label: 'Zoom Out',
    accelerator: 'CommandOrControl+-',
    page: (page) => page.setZoomLevel(page.getZoomLevel() - 0.5),
  },
  togglefullscreen: {
    label: 'Toggle Full Screen',
    accelerator: () => (onMac() ? 'Control+Command+F' : 'F11'),
    window: (window) => window.setFullScreen(!window.isFullScreen()),
  },
  minimize: {
    label: 'Minimize',
    accelerator: 'CommandOrControl+M',
    window: (window) => window.minimize(),
  },
  zoom: {
    label: 'Zoom',
    window: (window) => (window.isMaximized() ? window.unmaximize() : window.maximize()),
  },
  close: {
    label: () => (onMac() ? 'Close Window' : 'Close'),
    accelerator: 'CommandOrControl+W',
    window: (window) => window.close(),
  },
  front: {
    label: 'Bring All to Front',
    always: () =>
      windowHost()
        .allWindows()
        .forEach((window) => window.moveTop()),
  },
  window: { label: 'Window' },
  help: { label: 'Help' },
};

const valueOf = <Value>(value: Value | (() => Value)): Value =>
  typeof value === 'function' ? (value as () => Value)() : value;

function definitionOf(role: MenuRole): RoleDefinition {
  const definition = definitions[role];
  if (!definition) throw new Error(`This desktop's menus have no role "${role}"`);
  return definition;
}

export const roleLabel = (role: MenuRole): string => valueOf(definitionOf(role).label);

export const roleAccelerator = (role: MenuRole): string | undefined =>
  valueOf(definitionOf(role).accelerator);

export const roleTakesKey = (role: MenuRole): boolean => !definitionOf(role).keyBelongsToPage;

/** False when the role has no command of its own, so that the item's own click counts. */
export function performRole(role: MenuRole): boolean {
  const { page, window, always } = definitionOf(role);
  if (page) {
    const focused = windowHost().focusedPage();
    if (focused) page(focused);
  } else if (window) {
    const focused = windowHost().focusedWindow();
    if (focused) window(focused);
  } else if (always) {
    always();
  } else {
    return false;
  }
  return true;
}
