import { AccountsMenu } from '@main/shared/menus/accounts-menu';
import { app, BrowserWindow, Menu } from 'electron';
import type { TabWindowParts } from '../parts';
import {
  forceReloadActiveTab,
  printActiveTab,
  reloadActiveTab,
  setActiveZoom,
  stepActiveZoom,
} from './active-page';
import { buildTabWindowMenuTemplate, type TabWindowMenuActions } from './application-menu-template';

export interface TabWindowMenu {
  /** The app's menu while the tabbed window exists. */
  rebuildMenu(): Promise<void>;
}

export function createTabWindowMenu(parts: TabWindowParts): TabWindowMenu {
  const { context, state } = parts;
  const accountsMenu = new AccountsMenu(context.dataManager, () => ({
    isValid: () => parts.window !== null,
    accountUuid: state.accountUuid,
    switchAccount: (account) => parts.accountChoice.switchAccount(account),
  }));
  const actions = createMenuActions(parts);
  let newest = 0;

  return {
    async rebuildMenu() {
      const build = ++newest;
      const accountsSubmenu = await accountsMenu.buildAccountsSubmenu();
      // A later build has read newer accounts, and without the window the shell brings its own menu.
      if (build !== newest || !parts.window) return;
      context.applyDockMenu();
      const template = buildTabWindowMenuTemplate({
        platform: context.platformString,
        appName: app.getName(),
        accountsSubmenu,
        showTimerMenuItems: context.buildShowTimerMenuItems(),
        helpMenuItems: context.buildHelpMenuItems(),
        canStartTimer: context.capabilities.timerWindow,
        actions,
      });
      Menu.setApplicationMenu(Menu.buildFromTemplate(template));
      parts.log('INFO', 'Application menu rebuilt');
    },
  };
}

function createMenuActions(parts: TabWindowParts): TabWindowMenuActions {
  const isFocused = (): boolean => parts.window?.isFocused() ?? false;
  /** The keys of this menu count in the app's other windows, too. */
  const inFront = (act: () => void) => (): void => {
    if (isFocused()) act();
  };
  return {
    find: () => parts.findBar.find(),
    findNext: (forward) => parts.findBar.findNext(forward),
    commandPalette: () => parts.commandPalette.toggleCommandPalette(),
    startTimerForTab: inFront(() => void parts.activeTabTimer.startTimerForActiveTab()),
    reload: inFront(() => reloadActiveTab(parts)),
    forceReload: inFront(() => forceReloadActiveTab(parts)),
    resetZoom: inFront(() => setActiveZoom(parts, 100)),
    zoomIn: inFront(() => stepActiveZoom(parts, 1)),
    zoomOut: inFront(() => stepActiveZoom(parts, -1)),
    devTools() {
      if (!parts.overlays.openDevTools()) parts.activeView?.page.toggleDevTools();
    },
    print: inFront(() => printActiveTab(parts)),
    closeTab() {
      if (isFocused()) parts.sendToRenderer('close-active-tab');
      else BrowserWindow.getFocusedWindow()?.close();
    },
    // A question that is minimised still holds back its parent, and nobody finds it.
    minimize: inFront(() => parts.window?.minimize()),
    quit: () => parts.context.optionsMenuActions.quit(),
  };
}
