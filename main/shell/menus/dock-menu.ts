import { joinGroups, type MenuItems } from '@main/shared/menus/menu-groups';

interface DockMenuParts {
  /** None where the app has no tabs. */
  accountItems: MenuItems;
  hasTimerWindow: boolean;
  showTimer: () => void;
  addTimer: () => void;
  quickWindowItems: MenuItems;
}

export function dockMenuTemplate({
  accountItems,
  hasTimerWindow,
  showTimer,
  addTimer,
  quickWindowItems,
}: DockMenuParts): MenuItems {
  return joinGroups([
    accountItems.length > 0 ? [{ label: 'Accounts', submenu: accountItems }] : [],
    hasTimerWindow
      ? [
          { label: 'Show Timer', click: showTimer },
          { label: 'Add Timer', click: addTimer },
        ]
      : [],
    quickWindowItems,
  ]);
}
