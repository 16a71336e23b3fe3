import { joinGroups, type MenuItems } from '@main/shared/menus/menu-groups';

interface ApplicationMenuParts {
  isMac: boolean;
  appName: string;
  accountItems: MenuItems;
  showTimerItems: MenuItems;
  helpItems: MenuItems;
  quit: () => void;
}

/** The app's menu while there is no tabbed window, which brings its own. */
export function applicationMenuTemplate({
  isMac,
  appName,
  accountItems,
  showTimerItems,
  helpItems,
  quit,
}: ApplicationMenuParts): MenuItems {
  const appMenu: MenuItems[number] = {
    label: appName,
    submenu: joinGroups([
      [{ role: 'about' }],
      [{ role: 'hide' }, { role: 'hideOthers' }, { role: 'unhide' }],
      [{ label: 'Quit', accelerator: 'CmdOrCtrl+Q', click: quit }],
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
    { role: 'help', submenu: helpItems },
  ];
}
