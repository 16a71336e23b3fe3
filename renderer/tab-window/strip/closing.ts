import { pushClosedTab, takeReopenableTab } from '@common/tabs/closed-tabs';
import { isHomeTab } from '@common/tabs/special-tabs';
import { useAccountStore } from '@shared/accounts/account-store';
import type { StripChannels } from './channels';
import { keptUrl } from './saved-tabs';
import type { StripSaving } from './saving';
import { findTab, type StripState } from './state';
import type { TabList } from './tab-list';

export interface TabClosing {
  /** Home and the only tab stay. A closed tab can be reopened unless it isn't to be remembered. */
  closeTab(tabId: string | null, options?: { remember?: boolean }): void;
  reopenClosedTab(): void;
  canReopenClosedTab(): boolean;
}

export function createTabClosing(
  state: StripState,
  { channels, saving, list }: { channels: StripChannels; saving: StripSaving; list: TabList },
): TabClosing {
  const accounts = useAccountStore();

  const takeNewest = () =>
    takeReopenableTab(state.closedTabStack, {
      stripAccountUuid: state.stripAccountUuid,
      accountExists: (accountUuid) => accounts.accounts.some(({ uuid }) => uuid === accountUuid),
    });

  return {
    closeTab(tabId, { remember = true } = {}) {
      const tab = findTab(state, tabId);
      if (!tab || isHomeTab(tab) || state.tabs.length === 1) return;
      if (remember) {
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
      channels.send('tab-close', { tabId: tab.id });
      list.takeOut(tab);
      saving.scheduleTabStateSave();
    },

    reopenClosedTab() {
      const { entry, stack } = takeNewest();
      state.closedTabStack = stack;
      if (!entry) return;
      const { url, title, projectColor, type, accountUuid, pinned, customTitle } = entry;
      list.addTab(url, {
        title: title || undefined,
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
