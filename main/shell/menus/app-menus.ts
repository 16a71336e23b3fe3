import type { ShortcutSettings, ShortcutStatus } from '@common/settings/records';
import { sendOnceLoaded } from '@main/shared/registration';
import { app, Menu, type BrowserWindow } from 'electron';
import type { RunningApp } from '../lifecycle/running-app';
import { log } from '@main/shared/logger';
import type { SmallWindows } from '../windows/small-windows';
import {
  accountsForMenu,
  buildAccountItems,
  openAddAccountWindow,
} from '@main/shared/menus/account-items';
import { AccountsMenu } from '@main/shared/menus/accounts-menu';
import { applicationMenuTemplate } from './application-menu';
import { dockMenuTemplate } from './dock-menu';
import { GlobalShortcuts } from './global-shortcuts';
import type { MenuItems } from '@main/shared/menus/menu-groups';
import { buildHelpItems } from './help-items';
import { buildQuickWindowItems } from './quick-window-items';
import { buildShowTimerItems } from './show-timer-items';

/** What menus and global shortcuts need of the entry. */
export interface MenusHost {
  readonly running: Pick<
    RunningApp,
    'capabilities' | 'dataManager' | 'tabWindowManager' | 'timerAppWindowManager'
  >;
  readonly smallWindows: Pick<
    SmallWindows,
    | 'showQuickLogTimeWindow'
    | 'showQuickAddTaskWindow'
    | 'showNotepadWindow'
    | 'showSendFeedback'
    | 'showReportProblem'
    | 'toggleTimerWindowFromShortcut'
  >;
  /** Creates the Timer window when there is none. */
  ensureTimerWindow(): Promise<BrowserWindow | null>;
  toggleTimerWindow(): void;
  /** Asks the primary window for it; false when there is none. */
  switchAccount(accountUuid: string, accountName: string): boolean;
  requestUserQuit(): Promise<unknown>;
}

/** The menus but the tray's, and the global shortcuts that they name. */
export function createAppMenus(host: MenusHost) {
  const { running, smallWindows } = host;
  const isMac = process.platform === 'darwin';
  const openers = {
    showQuickLogTime: () => smallWindows.showQuickLogTimeWindow(),
    showQuickAddTask: () => smallWindows.showQuickAddTaskWindow(),
    showNotepad: () => smallWindows.showNotepadWindow(),
  };
  const showTimerFromShortcut = (): void => smallWindows.toggleTimerWindowFromShortcut();
  const shortcuts = new GlobalShortcuts({
    quickLogTime: openers.showQuickLogTime,
    quickAddTask: openers.showQuickAddTask,
    notepad: openers.showNotepad,
    showTimerWindow: showTimerFromShortcut,
  });
  const accountsMenu = new AccountsMenu(running.dataManager, () => running.tabWindowManager);

  const buildShowTimerMenuItems = (): MenuItems =>
    buildShowTimerItems({
      hasTimerWindow: running.capabilities.timerWindow,
      isMac,
      configured: shortcuts.registered.showTimerWindow,
      toggleTimer: host.toggleTimerWindow,
      showTimerFromShortcut,
    });
  const buildHelpMenuItems = (): MenuItems => buildHelpItems(host);

  const beginMenu = countBuilds();
  const beginDockMenu = countBuilds();
  let dockShortcuts: ShortcutSettings | undefined;

  async function setupMenu(): Promise<void> {
    const isNewest = beginMenu();
    if (running.tabWindowManager?.isValid()) return running.tabWindowManager.rebuildMenu();
    const accounts = await accountsForMenu(running.dataManager, 'Menu');
    if (!isNewest() || running.tabWindowManager?.isValid()) return;
    const template = applicationMenuTemplate({
      isMac,
      isLinux: process.platform === 'linux',
      appName: app.getName(),
      accountItems: buildAccountItems({
        accounts,
        currentAccountUuid: running.tabWindowManager?.accountUuid,
        labels: { add: 'Add Account…', manage: 'Manage Accounts…' },
        choose: switchAccount,
        addAccount() {
          log('INFO', 'Menu', 'Add New Account clicked from menu - triggering OAuth');
          openAddAccountWindow();
        },
      }),
      showTimerItems: buildShowTimerMenuItems(),
      helpItems: buildHelpMenuItems(),
      quit: () => inBackground(host.requestUserQuit()),
    });
    Menu.setApplicationMenu(Menu.buildFromTemplate(template));
  }

  function switchAccount(accountUuid: string, accountName: string): void {
    log('INFO', 'Menu', 'Account selected from menu', { accountName, accountUuid });
    if (host.switchAccount(accountUuid, accountName)) return;
    const message = 'No primary window available, cannot switch account';
    log('ERROR', 'Menu', message, { accountUuid });
  }

  async function showTimer(): Promise<BrowserWindow | null> {
    const window = await host.ensureTimerWindow();
    running.timerAppWindowManager?.show();
    return window;
  }

  async function addTimer(): Promise<void> {
    sendOnceLoaded((await showTimer())?.webContents, 'show-add-timer');
  }

  async function buildDockMenu(): Promise<void> {
    const isNewest = beginDockMenu();
    const { tabs, timerWindow } = running.capabilities;
    const accountItems = tabs ? await accountsMenu.buildAccountsSubmenu() : [];
    if (!isNewest()) return;
    const template = dockMenuTemplate({
      accountItems,
      hasTimerWindow: timerWindow,
      showTimer: () => inBackground(showTimer()),
      addTimer: () => inBackground(addTimer()),
      quickWindowItems: dockShortcuts ? buildQuickWindowItems(dockShortcuts, openers) : [],
    });
    app.dock?.setMenu(Menu.buildFromTemplate(template));
  }

  return {
    setupMenu,
    buildShowTimerMenuItems,
    buildHelpMenuItems,

    /** Only macOS has a dock. Without shortcuts those of the last call stay. */
    applyDockMenu(changed?: ShortcutSettings): void {
      dockShortcuts = changed ?? dockShortcuts;
      if (app.dock) inBackground(buildDockMenu());
    },

    registerGlobalShortcuts(settings: ShortcutSettings): ShortcutStatus {
      const status = shortcuts.register(settings, running.capabilities);
      inBackground(setupMenu());
      return status;
    },
    getShortcutStatus: (): ShortcutStatus => shortcuts.status,
    registeredShortcuts: () => shortcuts.registered,
  };
}

/** The operations can be passed on without their object. */
export type AppMenus = ReturnType<typeof createAppMenus>;

/**
 * Builds that overlap have read the accounts at different times, and only the newest counts. Each
 * call begins a build and gives the question whether it still is the newest.
 */
function countBuilds(): () => () => boolean {
  let newest = 0;
  return () => {
    const build = ++newest;
    return () => build === newest;
  };
}

function inBackground(work: Promise<unknown>): void {
  work.catch((error: unknown) => {
    log('ERROR', 'Menu', 'A menu could not do its work', { error: String(error) });
  });
}
