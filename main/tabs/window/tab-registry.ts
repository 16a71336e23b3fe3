import type { ArgsOf } from '@common/bridge/by-channel';
import type { ReturnedTab } from '@common/bridge/tab-strip';
import type { EventChannel, WireEvents } from '@common/bridge/wire';
import { isLoginUrl, isSingleUseSignInUrl } from '@common/sign-in/addresses';
import type { TabType } from '@common/tabs/records';
import { canPinTab } from '@common/tabs/tab-pins';
import type { WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import { addressOf } from '../state';

/** Questions about the tabs, whether they have a page, none, or wait for one. */
export interface TabRegistry {
  ownerOfTab(tabId: string): string | null;
  typeOfTab(tabId: string): TabType | null;
  /** Empty when it has none. */
  addressOfTab(tabId: string): string;
  isTabSigningIn(tabId: string): boolean;
  tabIdForContents(page: WebContents | null): string | null;
  accountsWithTabs(): string[];

  isTabPinned(tabId: string): boolean;
  /** Keeps the tab in all accounts, or ends that. False when such a tab can't be kept. */
  setTabPinned(tabId: string, pinned: boolean, type?: TabType | null): boolean;
  /** The tab is closed for good: it leaves its owner's saved tabs before the strip saves again. */
  forgetClosedTab(tabId: string): void;
  /** A kept tab goes back to its owner's saved tabs and leaves this window. */
  returnTabToAccount(tab: ReturnedTab): void;
  /** After a change of account: closes spared tabs that the new account doesn't list. */
  closeSparedTabsExcept(tabIds: ReadonlySet<string>): void;

  hasTimeAssistantTab(): boolean;
  sendToTimeAssistantTabs<Channel extends EventChannel>(
    channel: Channel,
    payload?: ArgsOf<WireEvents, Channel>[0],
    options?: { exclude?: WebContents | null },
  ): void;
  /** Answers how many. */
  reloadAllTabsIgnoringCache(): number;
}

export function createTabRegistry(parts: TabWindowParts): TabRegistry {
  const { state } = parts;

  /** A tab that has a page or had one, else one that waits for its first. */
  const entryOf = (tabId: string) =>
    state.browserViews.get(tabId) ?? state.pendingTabCreations.get(tabId);
  const ownerOfTab = (tabId: string): string | null => entryOf(tabId)?.accountUuid ?? null;
  const typeOfTab = (tabId: string): TabType | null => entryOf(tabId)?.type ?? null;

  function addressOfTab(tabId: string): string {
    const tab = state.browserViews.get(tabId);
    if (tab?.evicted) return tab.evictedUrl;
    const live = parts.getLiveView(tabId);
    return live ? addressOf(live) : (state.pendingTabCreations.get(tabId)?.url ?? '');
  }

  return {
    ownerOfTab,
    typeOfTab,
    addressOfTab,

    isTabSigningIn(tabId) {
      const address = addressOfTab(tabId);
      if (!address) return false;
      const tab = parts.getLiveView(tabId);
      const site = tab?.accountRootUrl;
      if (isLoginUrl(address, site) || isSingleUseSignInUrl(address, site)) return true;
      return tab !== null && parts.links.isTabMidSignIn(tab, address);
    },

    tabIdForContents(page) {
      return parts.liveViews().find(([, tab]) => tab.page === page)?.[0] ?? null;
    },

    accountsWithTabs() {
      const siteTabs = [...state.browserViews.values()].filter(({ type }) => type === null);
      return [...new Set(siteTabs.flatMap(({ accountUuid }) => accountUuid ?? []))];
    },

    isTabPinned: (tabId) => state.pinnedTabIds.has(tabId),

    setTabPinned(tabId, pinned, type = typeOfTab(tabId)) {
      if (!pinned) {
        state.pinnedTabIds.delete(tabId);
        return true;
      }
      if (!canPinTab({ id: tabId, type, isHomeTab: state.homeTabIds.has(tabId) })) return false;
      state.pinnedTabIds.add(tabId);
      return true;
    },

    forgetClosedTab(tabId) {
      const owner = ownerOfTab(tabId);
      if (owner) parts.context.tabStateManager.forgetPinnedTab(tabId, owner);
    },

    returnTabToAccount(tab) {
      const accountUuid = ownerOfTab(tab.id) ?? tab.accountUuid;
      const url = addressOfTab(tab.id) || tab.url;
      parts.context.tabStateManager.returnTabToOwner({ ...tab, accountUuid, url });
      // What was typed there waits for the account.
      parts.leftPages.leave(tab.id);
      parts.closing.closeTab(tab.id);
    },

    closeSparedTabsExcept(tabIds) {
      const entries = [...state.browserViews, ...state.pendingTabCreations];
      for (const [tabId, { spared }] of entries) {
        if (spared && !tabIds.has(tabId)) parts.closing.closeTab(tabId);
      }
    },

    hasTimeAssistantTab() {
      return [...state.browserViews.values()].some(({ type }) => type === 'time-assistant');
    },

    sendToTimeAssistantTabs(channel, payload, { exclude } = {}) {
      for (const [, { type, page }] of parts.liveViews()) {
        if (type === 'time-assistant' && page !== exclude) page.send(channel, payload);
      }
    },

    reloadAllTabsIgnoringCache() {
      const tabs = parts.liveViews();
      for (const [, { page }] of tabs) page.reloadIgnoringCache();
      return tabs.length;
    },
  };
}
