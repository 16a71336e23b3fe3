import { joinGroups, type MenuItems } from '@main/shared/menus/menu-groups';

interface ApplicationMenuParts {
  isMac: boolean;
  isLinux: boolean;
  appName: string;
  accountItems: MenuItems;
  showTimerItems: MenuItems;
  helpItems: MenuItems;
  quit: () => void;
}

/** The app's menu while there is no tabbed window, which brings its own. */
export function applicationMenuTemplate({
  isMac,
  isLinux,
  appName,
  accountItems,
  showTimerItems,
  helpItems,
  quit,
}: ApplicationMenuParts): MenuItems {
  const quitItem: MenuItems[number] = { label: 'Quit', accelerator: 'CmdOrCtrl+Q', click: quit };
  const appMenu: MenuItems[number] = {
    label: appName,
    submenu: joinGroups([
      [{ role: 'about' }],
      [{ role: 'hide' }, { role: 'hideOthers' }, { role: 'unhide' }],
      [quitItem],
    ]),
  };
  const speech: MenuItems[number] = {
    label: 'Speech',
    submenu: [{ role: 'startSpeaking' }, { role: 'stopSpeaking' }],
  };
  const windowMenu: MenuItems[number] = {
    role: 'window',
    submenu: joinGroups([
      [{ role: 'close' }, { role: 'minimize' }, { role: 'zoom' }],
      [{ role: 'front' }],
    ]),
  };
  return [
    ...(isMac ? [appMenu] : []),
    { label: 'Accounts', submenu: accountItems },
    {
      label: 'Edit',
      submenu: joinGroups([
        [{ role: 'undo' }, { role: 'redo' }],
        [
          { role: 'cut' },
          { role: 'copy' },
          { role: 'paste' },
          { role: 'delete' },
          { role: 'selectAll' },
        ],
        isMac ? [speech] : [],
      ]),
    },
    {
      label: 'View',
      submenu: [
        ...showTimerItems,
        { role: 'reload' },
        { role: 'forceReload' },
        { role: 'toggleDevTools' },
      ],
    },
    ...(isMac ? [windowMenu] : []),
    // Windows has no such key.
    ...(isLinux ? [{ label: 'File', submenu: [quitItem] }] : []),
    { role: 'help', submenu: helpItems },
  ];
}
