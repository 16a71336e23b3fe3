import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { useAccountStore } from '@shared/accounts/account-store';
import { onBeforeUnmount, onMounted, toRefs, watch } from 'vue';
import { createActiveTabActions } from './active-tab';
import { createTabClosing } from './closing';
import { followCommands } from './commands';
import { createStripMenus } from './menus';
import { createNewTabCommand } from './new-tab';
import { createTabRenaming } from './renaming';
import { followReports } from './reports';
import { createTabRestoring } from './restoring';
import { createStripSaving } from './saving';
import { createStripState } from './state';
import { createTabList } from './tab-list';
import { createTabMenuCommands } from './tab-menu-commands';

export type TabStrip = ReturnType<typeof useTabStrip>;

/**
 * The tabs of the window: their list, order and names, and every message about them. The main
 * process owns their pages and files and does what this store says. A page has one, made by its root.
 */
export function useTabStrip() {
  const bridge = tabWindowBridge(window);
  const { channels } = bridge;
  const accounts = useAccountStore();
  const state = createStripState();
  const saving = createStripSaving(state, channels);
  const list = createTabList(state, { channels, saving });
  const closing = createTabClosing(state, { bridge, saving, list });
  const renaming = createTabRenaming(state, { channels, saving });
  const restoring = createTabRestoring(state, { channels, list });
  const activeTab = createActiveTabActions(state, channels);
  const createNewTab = createNewTabCommand(state, list);
  const { copyActiveTabUrl } = activeTab;
  const parts = { channels, saving, list, closing, renaming, createNewTab, copyActiveTabUrl };
  const runTabMenuCommand = createTabMenuCommands(state, parts);

  let listeners: (() => void)[] = [];
  onMounted(() => {
    window.addEventListener('beforeunload', saving.saveTabStateNow);
    listeners = [
      channels.on('tab-init', (_sender, start) => restoring.startFresh(start)),
      channels.on('restore-tabs', (_sender, start) => void restoring.restoreTabs(start)),
      ...followReports(state, parts),
      ...followCommands(state, { ...parts, runTabMenuCommand }),
    ];
    channels.send('tab-window-ready');
  });
  onBeforeUnmount(() => {
    window.removeEventListener('beforeunload', saving.saveTabStateNow);
    saving.cancelSave();
    for (const end of listeners) end();
  });
  watch(
    () => accounts.currentAccount?.uuid,
    (accountUuid) => {
      // Once the app has gone over to the next account, it refuses what comes for this one.
      saving.saveTabStateNow();
      if (!accountUuid) restoring.forgetTabs();
    },
    { flush: 'sync' },
  );

  const { addTab, switchTab, updateTabTitle, openTimeAssistantTab, reorderTabs } = list;
  const { closeTab, reopenClosedTab } = closing;
  const { tabs, activeTabId, stripAccountUuid, accountName, themeColor } = toRefs(state);
  const { isMaximized, isMenuOpen, isMac, isDev } = toRefs(state);
  const { canGoBack, canGoForward, renamingTabId } = toRefs(state);

  return {
    tabs,
    activeTabId,
    renamingTabId,
    stripAccountUuid,
    accountName,
    themeColor,
    isMaximized,
    isMenuOpen,
    isMac,
    isDev,
    canGoBack,
    canGoForward,

    addTab,
    switchTab,
    closeTab,
    updateTabTitle,
    createNewTab,
    reopenClosedTab,
    openTimeAssistantTab,
    reorderTabs,
    ...renaming,
    ...createStripMenus(state, channels),
    ...activeTab,

    minimizeWindow: () => channels.send('tab-window-minimize'),
    maximizeWindow: () => channels.send('window-toggle-maximize'),
    titlebarDoubleClick: () => channels.send('window-titlebar-double-click'),
    closeWindow(): void {
      saving.saveTabStateNow();
      channels.send('close-web-view-window');
    },
  };
}
