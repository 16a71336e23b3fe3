import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';
import { pushClosedTab, takeReopenableTab } from '@common/tabs/closed-tabs';
import type { StripTab } from '@common/tabs/records';
import { isHomeTab } from '@common/tabs/special-tabs';
import { useAccountStore } from '@shared/accounts/account-store';
import { keptUrl } from './saved-tabs';
import type { StripSaving } from './saving';
import { findTab, type StripState } from './state';
import type { TabList } from './tab-list';

export interface TabClosing {
  /**
   * Home and the only tab stay, and so does one whose page holds input that its user wants to keep.
   * Settles when that is decided. A closed tab can be reopened.
   */
  closeTab(tabId: string | null): Promise<void>;
  /** For a tab that has done its work, such as a download: nobody is asked or wants it back. */
  endTab(tabId: string): void;
  reopenClosedTab(): void;
  canReopenClosedTab(): boolean;
}

export function createTabClosing(
  state: StripState,
  { bridge, saving, list }: { bridge: TabWindowBridge; saving: StripSaving; list: TabList },
): TabClosing {
  const accounts = useAccountStore();

  const takeNewest = () =>
    takeReopenableTab(state.closedTabStack, {
      stripAccountUuid: state.stripAccountUuid,
      accountExists: (accountUuid) => accounts.accounts.some(({ uuid }) => uuid === accountUuid),
    });

  function closableTab(tabId: string | null): StripTab | undefined {
    const tab = findTab(state, tabId);
    return tab && !isHomeTab(tab) && state.tabs.length > 1 ? tab : undefined;
  }

  function end(tab: StripTab): void {
    bridge.channels.send('tab-close', { tabId: tab.id });
    list.takeOut(tab);
    saving.scheduleTabStateSave();
  }

  function remember(tab: StripTab): void {
    const { title, accountUuid, pinned, type, projectColor, customTitle } = tab;
    state.closedTabStack = pushClosedTab(state.closedTabStack, {
      url: keptUrl(tab),
      title,
      accountUuid,
      pinned,
      type,
      projectColor,
      customTitle: customTitle ?? null,
      isHomeTab: false,
    });
  }

  return {
    async closeTab(tabId) {
      const asked = closableTab(tabId);
      if (!asked || !(await bridge.mayCloseTab(asked.id))) return;
      // Others may have been closed meanwhile, and this one with them.
      const tab = closableTab(asked.id);
      if (!tab) return;
      remember(tab);
      end(tab);
    },

    endTab(tabId) {
      const tab = closableTab(tabId);
      if (tab) end(tab);
    },

    reopenClosedTab() {
      const { entry, stack } = takeNewest();
      state.closedTabStack = stack;
      if (!entry) return;
      const { url, title, projectColor, type, accountUuid, pinned, customTitle } = entry;
      list.addTab(url, {
        title,
        projectColor,
        type,
        ownerAccountUuid: accountUuid,
        pinned,
        customTitle,
        allowDuplicate: true,
      });
    },

    canReopenClosedTab: () => takeNewest().entry !== null,
  };
}
