import { EventEmitter } from 'node:events';
import { announceChange } from '../../controls';
import { MenuItem } from './menu-item';

let applicationMenu: Menu | null = null;

export interface OpenPopup {
  menu: Menu;
  options: Electron.PopupOptions;
}

let openPopup: OpenPopup | undefined;

export class Menu extends EventEmitter implements Electron.Menu {
  readonly items: MenuItem[] = [];

  static buildFromTemplate(
    template: Array<Electron.MenuItemConstructorOptions | Electron.MenuItem>,
  ): Menu {
    if (!Array.isArray(template)) {
      throw new TypeError('Invalid template for Menu: Menu template must be an array');
    }
    const menu = new Menu();
    for (const entry of template) {
      menu.append(
        entry instanceof MenuItem
          ? entry
          : new MenuItem(entry as Electron.MenuItemConstructorOptions),
      );
    }
    return menu;
  }

  static setApplicationMenu(menu: Electron.Menu | null): void {
    applicationMenu = menu as Menu | null;
    announceChange({ topic: 'menu' });
  }

  static getApplicationMenu(): Menu | null {
    return applicationMenu;
  }

  static sendActionToFirstResponder(): void {
    // Only macOS has such actions, and the app names none.
  }

  static setHighlightColors(): void {
    // Colours of native menus, which this desktop draws itself.
  }

  append(item: Electron.MenuItem): void {
    this.insert(this.items.length, item);
  }

  insert(position: number, item: Electron.MenuItem): void {
    if (!(item instanceof MenuItem)) throw new TypeError('Invalid item');
    item.menu = this;
    this.items.splice(position, 0, item);
  }

  getMenuItemById(id: string): MenuItem | null {
    for (const item of this.items) {
      if (item.id === id) return item;
      const found = item.submenu?.getMenuItemById(id);
      if (found) return found;
    }
    return null;
  }

  /** The radio items between the same two separators. */
  radioGroupOf(item: MenuItem): MenuItem[] {
    const position = this.items.indexOf(item);
    const isBorder = (other: MenuItem | undefined): boolean => other?.type !== 'radio';
    let first = position;
    while (!isBorder(this.items[first - 1])) first -= 1;
    let end = position + 1;
    while (!isBorder(this.items[end])) end += 1;
    return this.items.slice(first, end);
  }

  popup(options: Electron.PopupOptions = {}): void {
    closeOpenPopup();
    if (!this.items.some((item) => item.visible)) return;
    this.emit('menu-will-show', {});
    openPopup = { menu: this, options };
    announceChange({ topic: 'popup' });
  }

  closePopup(): void {
    if (openPopup?.menu === this) closeOpenPopup();
  }
}

export function currentPopup(): OpenPopup | undefined {
  return openPopup;
}

export function closeOpenPopup(): void {
  const closing = openPopup;
  if (!closing) return;
  openPopup = undefined;
  closing.menu.emit('menu-will-close', {});
  closing.options.callback?.();
  announceChange({ topic: 'popup' });
}
