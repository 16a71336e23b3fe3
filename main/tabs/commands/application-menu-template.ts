import type { Platform } from '@common/shell/records';
import { devToolsAccelerator, TAB_SHORTCUTS } from '@common/tabs/tab-keys';
import { joinGroups, type MenuItems } from '@main/shared/menus/menu-groups';

type MenuItem = MenuItems[number];

export interface TabWindowMenuActions {
  find: () => void;
  findNext: (forward: boolean) => void;
  commandPalette: () => void;
  startTimerForTab: () => void;
  reload: () => void;
  forceReload: () => void;
  resetZoom: () => void;
  zoomIn: () => void;
  zoomOut: () => void;
  devTools: () => void;
  print: () => void;
  closeTab: () => void;
  minimize: () => void;
  quit: () => void;
}

export interface TabWindowMenuInputs {
  platform: Platform;
  appName: string;
  accountsSubmenu: MenuItems;
  /** They end with a separator when there are any. */
  showTimerMenuItems: MenuItems;
  helpMenuItems: MenuItems;
  canStartTimer: boolean;
  actions: TabWindowMenuActions;
}

/** The app's menu while the tabbed window exists. */
export function buildTabWindowMenuTemplate(inputs: TabWindowMenuInputs): MenuItems {
  const { appName, accountsSubmenu, showTimerMenuItems, helpMenuItems, actions } = inputs;
  const isMac = inputs.platform === 'darwin';
  const quitItem = buildQuitItem(inputs);

  const appMenu = joinGroups([
    [{ role: 'about' }],
    [{ role: 'services' }],
    [{ role: 'hide' }, { role: 'hideOthers' }, { role: 'unhide' }],
    [quitItem],
  ]);
  const edit = joinGroups([
    [{ role: 'undo' }, { role: 'redo' }],
    [{ role: 'cut' }, { role: 'copy' }, { role: 'paste' }, { role: 'selectAll' }],
    buildFindMenuItems(isMac, actions),
  ]);
  const view = joinGroups([
    [
      ...showTimerMenuItems,
      {
        label: 'Command Palette...',
        ...shownKey(TAB_SHORTCUTS.commandPalette, isMac),
        click: actions.commandPalette,
      },
    ],
    inputs.canStartTimer
      ? [
          {
            label: 'Start Timer for This Tab',
            accelerator: TAB_SHORTCUTS.startTimerForTab,
            click: actions.startTimerForTab,
          },
        ]
      : [],
    [
      { label: 'Reload', accelerator: TAB_SHORTCUTS.reload, click: actions.reload },
      { label: 'Force Reload', accelerator: TAB_SHORTCUTS.forceReload, click: actions.forceReload },
    ],
    [
      { label: 'Actual Size', accelerator: TAB_SHORTCUTS.actualSize, click: actions.resetZoom },
      { label: 'Zoom In', accelerator: TAB_SHORTCUTS.zoomIn, click: actions.zoomIn },
      // Where "+" is a key of its own, or is pressed with Shift as it is written.
      { label: 'Zoom In', accelerator: 'CmdOrCtrl+Plus', visible: false, click: actions.zoomIn },
      { label: 'Zoom Out', accelerator: TAB_SHORTCUTS.zoomOut, click: actions.zoomOut },
    ],
    [
      {
        label: 'Toggle Developer Tools',
        accelerator: devToolsAccelerator(isMac),
        click: actions.devTools,
      },
    ],
  ]);
  const file = joinGroups([
    [
      { label: 'Print', accelerator: TAB_SHORTCUTS.print, click: actions.print },
      { label: 'Close Tab', accelerator: TAB_SHORTCUTS.closeTab, click: actions.closeTab },
    ],
    isMac ? [] : [quitItem],
  ]);
  const window: MenuItems = isMac
    ? [{ role: 'minimize' }, { role: 'zoom' }, { type: 'separator' }, { role: 'front' }]
    : [{ label: 'Minimize', accelerator: 'CmdOrCtrl+M', click: actions.minimize }];

  return [
    ...(isMac ? [{ label: appName, submenu: appMenu }] : []),
    { label: 'Accounts', submenu: accountsSubmenu },
    { label: 'Edit', submenu: edit },
    { label: 'View', submenu: view },
    { label: 'File', submenu: file },
    { label: 'Window', submenu: window },
    ...(helpMenuItems.length > 0 ? [{ role: 'help', submenu: helpMenuItems } as const] : []),
  ];
}

function buildQuitItem({ platform, appName, actions }: TabWindowMenuInputs): MenuItem {
  if (platform === 'win32') return { label: 'Exit', click: actions.quit };
  const label = platform === 'darwin' ? `Quit ${appName}` : 'Quit';
  return { label, accelerator: 'CommandOrControl+Q', click: actions.quit };
}

function buildFindMenuItems(isMac: boolean, { find, findNext }: TabWindowMenuActions): MenuItems {
  const item = (label: string, accelerator: string, click: () => void): MenuItem => ({
    label,
    ...shownKey(accelerator, isMac),
    click,
  });
  return [
    item('Find...', TAB_SHORTCUTS.find, find),
    item('Find Next', TAB_SHORTCUTS.findNext, () => findNext(true)),
    item('Find Previous', TAB_SHORTCUTS.findPrevious, () => findNext(false)),
  ];
}

/**
 * A key that the window and its tabs hear before the menu would. macOS registers every key that a
 * menu shows, so there it shows none.
 */
function shownKey(accelerator: string, isMac: boolean): Partial<MenuItem> {
  return isMac ? {} : { accelerator, registerAccelerator: false };
}
