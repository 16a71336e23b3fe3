import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { forgetCover } from './error-card';

export interface TabClosing {
  /** Asks the tab's page, and whoever closes it when the page holds on. A page that hangs isn't asked. */
  mayCloseTab(tabId: string): Promise<boolean>;
  /** At once, also while the tab waits to be created. */
  closeTab(tabId: string): void;
  /** Ends the tab's page and forgets what was known of it. What the tab is stays: pinned, or Home. */
  discardView(tabId: string): void;
  /** Forgets what was known of the tab's page, and answers it. */
  takeView(tabId: string): TabView | null;
  /** Loads the tab's page again, and brings it back from behind its error card. */
  reloadTab(tabId: string): void;
}

export function createTabClosing(parts: TabWindowParts): TabClosing {
  const { state } = parts;

  function takeView(tabId: string): TabView | null {
    forgetCover(parts, tabId);
    const tab = state.browserViews.get(tabId);
    state.browserViews.delete(tabId);
    state.tabsAwaitingActivation.delete(tabId);
    state.tabLastActiveAt.delete(tabId);
    state.tabCrashState.delete(tabId);
    state.tabProjectColor.delete(tabId);
    if (!tab || tab.evicted) return null;
    parts.placement.detachTabView(tab);
    return tab.page.isDestroyed() ? null : tab;
  }

  const discardView = (tabId: string): void => takeView(tabId)?.page.close();

  return {
    discardView,
    takeView,

    async mayCloseTab(tabId) {
      const tab = parts.getLiveView(tabId);
      const hangs = state.tabCrashState.get(tabId)?.isUnresponsive === true;
      return !tab || hangs || tab.page.isCrashed() || parts.unsavedInput.mayClose(tab);
    },

    closeTab(tabId) {
      const owner = parts.registry.ownerOfTab(tabId);
      state.pendingTabCreations.delete(tabId);
      state.pinnedTabIds.delete(tabId);
      state.homeTabIds.delete(tabId);
      if (!parts.window) return;
      if (state.activeTabId === tabId) {
        parts.overlays.dismissOverlays();
        state.activeTabId = null;
      }
      discardView(tabId);
      parts.reauthentication.releaseReauthWatchIfUnused(owner);
      // Another tab may have to notify for its account now.
      parts.notifications.applyNotificationGates();
    },

    reloadTab(tabId) {
      const tab = parts.getLiveView(tabId);
      if (tab && parts.window) parts.resilience.reload(tabId, tab);
    },
  };
}
