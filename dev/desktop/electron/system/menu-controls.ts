import { announceChange, provideControl } from '../../controls';
import { parseAccelerator } from './accelerator';
import { dockMenu } from './dock';
import { closeOpenPopup, currentPopup, Menu } from './menu';
import type { MenuItem } from './menu-item';
import { pressMenuKey } from './menu-keys';
import { trayMenu } from './tray';

export type MenuPlace = 'application' | 'context' | 'tray' | 'dock';

/** A menu as the person sees it: hidden items are left out. */
export interface MenuEntry {
  commandId: number;
  type: MenuItem['type'];
  label: string;
  sublabel: string;
  accelerator: string | null;
  enabled: boolean;
  checked: boolean;
  items?: MenuEntry[];
}

export interface ContextMenuPlace {
  windowId?: number;
  x?: number;
  y?: number;
}

declare module '../../controls' {
  interface Controls {
    'menus.read': (place: MenuPlace) => MenuEntry[] | null;
    /** Chooses by the labels on the way, without "&" signs: ["Edit", "Copy"]. */
    'menus.choose': (place: MenuPlace, path: string[]) => void;
    'menus.activate': (place: MenuPlace, commandId: number) => void;
    'menus.dismiss': () => void;
    /** Where the open context menu was asked for. */
    'menus.contextPlace': () => ContextMenuPlace | null;
    /** Presses the keys of an accelerator as they reach the application menu; false = not taken. */
    'menus.press': (accelerator: string) => boolean;
  }
}

function menuAt(place: MenuPlace): Menu | null {
  switch (place) {
    case 'application':
      return Menu.getApplicationMenu();
    case 'context':
      return currentPopup()?.menu ?? null;
    case 'tray':
      return trayMenu();
    case 'dock':
      return dockMenu();
  }
}

function openMenuAt(place: MenuPlace): Menu {
  const menu = menuAt(place);
  if (!menu) throw new Error(`There is no ${place} menu`);
  return menu;
}

/** "&" marks the letter for the keyboard; "&&" is the sign itself. */
export const plainLabel = (label: string): string => label.replace(/&(.)/g, '$1');

function describe(menu: Menu): MenuEntry[] {
  return menu.items
    .filter((item) => item.visible)
    .map((item) => ({
      commandId: item.commandId,
      type: item.type,
      label: plainLabel(item.label),
      sublabel: item.sublabel,
      accelerator: item.accelerator,
      enabled: item.enabled,
      checked: item.checked,
      ...(item.submenu ? { items: describe(item.submenu) } : {}),
    }));
}

function itemAt(menu: Menu, [label, ...rest]: string[]): MenuItem {
  const visible = menu.items.filter((item) => item.visible);
  const item = visible.find((candidate) => plainLabel(candidate.label) === label);
  if (!item) {
    const present = visible.map((candidate) => plainLabel(candidate.label)).filter(Boolean);
    throw new Error(`No menu item "${label ?? ''}" among: ${present.join(', ')}`);
  }
  if (!item.enabled) throw new Error(`The menu item "${label ?? ''}" is disabled`);
  return rest.length > 0 && item.submenu ? itemAt(item.submenu, rest) : item;
}

function itemWithCommand(menu: Menu, commandId: number): MenuItem | undefined {
  for (const item of menu.items) {
    const found =
      item.commandId === commandId
        ? item
        : item.submenu && itemWithCommand(item.submenu, commandId);
    if (found) return found;
  }
  return undefined;
}

function activate(place: MenuPlace, item: MenuItem): void {
  // A native menu is gone before its command runs.
  if (place === 'context') closeOpenPopup();
  item.click({ triggeredByAccelerator: false });
  announceChange({ topic: 'menu' });
}

provideControl('menus.read', (place) => {
  const menu = menuAt(place);
  return menu && describe(menu);
});

provideControl('menus.choose', (place, path) => activate(place, itemAt(openMenuAt(place), path)));

provideControl('menus.activate', (place, commandId) => {
  const item = itemWithCommand(openMenuAt(place), commandId);
  if (item?.enabled) activate(place, item);
});

provideControl('menus.dismiss', closeOpenPopup);

provideControl('menus.contextPlace', () => {
  const popup = currentPopup();
  if (!popup) return null;
  const window = popup.options.window as Electron.BrowserWindow | undefined;
  return { windowId: window?.id, x: popup.options.x, y: popup.options.y };
});

provideControl('menus.press', (accelerator) => {
  const stroke = parseAccelerator(accelerator);
  if (!stroke) throw new Error(`"${accelerator}" is no accelerator`);
  const { key, ...modifiers } = stroke;
  return pressMenuKey({
    ...modifiers,
    key,
    code: '',
    type: 'keyDown',
    isAutoRepeat: false,
    isComposing: false,
    location: 0,
    modifiers: [],
  });
});
