import type { SavedTab, TabToSave } from '@common/tabs/records';
import { HOME_TAB_ID } from '@common/tabs/special-tabs';
import { currentAccountId } from '@main/shared/account-ids';
import type { TabWindowParts } from '../parts';
import { isUrlFromSameDomain } from '../same-site';
import type { PendingTab, TabView, UnloadedTab } from '../state';
import { type OpenTab, savedTabsUpToDate } from './live-pages';
import { normalizeRestoredTabs } from './restored-tabs';
import { isUnsavableUrl } from './savable-tabs';

export interface RestoredTabs {
  tabs: SavedTab[];
  activeTabId: string | null;
}

/** Between the window's tabs and the saved ones of its account. */
export interface LiveTabs {
  /** Saves the tabs as their pages are now. */
  saveTabStateFromBrowserViews(): void;
  /** What the strip starts from; null when the account has no saved tabs. */
  restoredTabs(): RestoredTabs | null;
}

export function createLiveTabs(parts: TabWindowParts): LiveTabs {
  const { state, context } = parts;

  function openTabs(): OpenTab[] {
    const { browserViews, pendingTabCreations } = state;
    const pending = [...pendingTabCreations].filter(([tabId]) => !browserViews.has(tabId));
    return [...browserViews, ...pending].flatMap(([id, tab]) => {
      const page = pageOf(id, tab);
      if (!page) {
        parts.log('DEBUG', 'Skipping destroyed view', { tabId: id });
        return [];
      }
      return [
        {
          id,
          ...page,
          isHomeTab: id === HOME_TAB_ID || state.homeTabIds.has(id),
          type: tab.type,
          accountUuid: tab.accountUuid,
          pinned: state.pinnedTabIds.has(id),
        },
      ];
    });
  }

  function pageOf(
    tabId: string,
    tab: TabView | UnloadedTab | PendingTab,
  ): Pick<OpenTab, 'url' | 'title' | 'isAway'> | null {
    if (!('evicted' in tab)) return { url: tab.url, title: '', isAway: false };
    if (tab.evicted) return { url: tab.evictedUrl, title: tab.evictedTitle, isAway: false };
    if (!parts.getLiveView(tabId)) return null;
    const { connectMode } = parts;
    const url = connectMode.keptUrlOf(tab);
    const { accountRootUrl: site } = tab;
    const isAway = site !== null && !isUrlFromSameDomain(url, site);
    return { url, title: connectMode.keptTitleOf(tab), isAway };
  }

  /** A tab that comes back on another page than it was left on, or not at all, is explained here. */
  function logDifferences(open: readonly OpenTab[], saved: readonly TabToSave[]): void {
    for (const { id: tabId, url, title } of open) {
      const tab = saved.find(({ id }) => id === tabId);
      if (!tab) {
        parts.log('WARN', 'Tab is on a sign-in page and has no saved URL', { tabId });
      } else if (tab.isHomeTab || tab.type === 'time-assistant') {
        continue;
      } else if (tab.url !== url) {
        const reason = isUnsavableUrl(url) ? 'login page' : 'transitional';
        const message = 'Tab current URL is unsavable, keeping saved URL';
        parts.log('DEBUG', message, { tabId, reason });
      } else if (tab.title !== title) {
        parts.log('DEBUG', 'Tab current title is generic, keeping saved title', { tabId });
      }
    }
  }

  return {
    saveTabStateFromBrowserViews() {
      const { accountUuid: current } = state;
      const open = openTabs();
      if (!current || open.length === 0) {
        parts.log('DEBUG', 'No open tabs of an account to save');
        return;
      }
      // In the middle of a change of account the window still holds the tabs of the one it leaves;
      // those of others are kept ones.
      const owner = open.find(({ pinned }) => !pinned)?.accountUuid ?? current;
      const isLeaving = currentAccountId(owner) !== currentAccountId(current);
      const site = isLeaving ? { accountName: null, initialUrl: null } : state;

      const { tabStateManager } = context;
      const saved = tabStateManager.getAccountTabState(owner);
      const tabs = savedTabsUpToDate(saved?.tabs ?? [], open, site);
      logDifferences(open, tabs);
      if (tabs.length === 0) return;
      const activeTabId = state.activeTabId ?? saved?.activeTabId ?? null;
      tabStateManager.saveAccountTabState(owner, tabs, activeTabId);
    },

    restoredTabs() {
      const { accountUuid, accountName, initialUrl: url } = state;
      const saved = accountUuid && context.tabStateManager.getAccountTabState(accountUuid);
      if (!saved || !url) return null;
      const site = { url, title: accountName ?? '', accountUuid };
      const tabs = parts.leftPages.withHomeId(normalizeRestoredTabs(saved.tabs, site), accountUuid);
      const active = tabs.find(({ id }) => id === saved.activeTabId);
      return { tabs, activeTabId: (active ?? tabs[0])?.id ?? null };
    },
  };
}
