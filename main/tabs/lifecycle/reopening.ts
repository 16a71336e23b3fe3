import { loggableUrl } from '@main/shared/logger';
import type { TabWindowParts } from '../parts';
import type { PendingTab, TabView } from '../state';
import { createWantedView, isStillWanted, keepNewView } from './pending-tabs';

/** Then the tab shows what there is of its page. */
const COVER_LIMIT_MS = 8000;

export interface TabReopening {
  /** Gives an unloaded tab its page again; null when it stays without. */
  resurrectTab(tabId: string): Promise<TabView | null>;
}

export function createTabReopening(parts: TabWindowParts): TabReopening {
  const { state } = parts;

  /** The strip covers the tab until its page has loaded. */
  function showOnceLoaded(tabId: string, tab: TabView): void {
    const { page } = tab;
    tab.resurrecting = true;
    const timer = setTimeout(() => {
      const data = { tabId, capMs: COVER_LIMIT_MS };
      parts.log('WARN', 'Opened tab still loading, showing it anyway', data);
      show();
    }, COVER_LIMIT_MS);
    page.on('did-stop-loading', () => {
      // One that failed is tried once more, and until then there is nothing to see.
      const isTriedAgain = state.tabCrashState.get(tabId)?.loadFailed && !tab.overlayHidden;
      if (!isTriedAgain) show();
    });
    page.once('destroyed', () => clearTimeout(timer));

    function show(): void {
      clearTimeout(timer);
      if (!tab.resurrecting) return;
      tab.resurrecting = false;
      if (parts.isTearingDown() || page.isDestroyed()) return;
      const isActive = state.activeTabId === tabId;
      if (isActive && state.windowWasSuspended) {
        state.windowWasSuspended = false;
        const reason = 'resurrected-after-suspend';
        parts.activation.maskActiveTabUntilPainted(reason, { reattach: true });
        return;
      }
      parts.sendToRenderer('tab-reloading-end', { tabId });
      if (!isActive) return;
      parts.placement.applyBoundsToView(tab);
      parts.focus.focusActiveViewSoon(tab);
    }
  }

  return {
    async resurrectTab(tabId) {
      const placeholder = state.browserViews.get(tabId);
      if (!placeholder?.evicted || !placeholder.evictedUrl) return null;
      const { evictedUrl: url, type, accountUuid, spared, lazy } = placeholder;
      const message = lazy
        ? 'Opening a restored tab for the first time'
        : 'Resurrecting evicted tab';
      parts.log('INFO', message, { tabId, savedUrl: loggableUrl(url) });
      parts.sendToRenderer('tab-reloading-start', { tabId });
      const pending: PendingTab = { url, type, accountUuid, spared };
      state.browserViews.delete(tabId);
      state.pendingTabCreations.set(tabId, pending);

      let tab: TabView | null = null;
      try {
        tab = await createWantedView(parts, tabId, pending);
      } catch (error) {
        const data = { tabId, error: String(error) };
        parts.log('ERROR', 'Failed to recreate evicted tab', data);
        if (isStillWanted(parts, tabId, pending)) {
          // It can be tried again. Its account may have changed meanwhile.
          placeholder.accountUuid = pending.accountUuid;
          placeholder.spared = pending.spared;
          state.browserViews.set(tabId, placeholder);
        }
      }
      if (tab) {
        keepNewView(parts, tabId, { pending, tab });
        showOnceLoaded(tabId, tab);
        return tab;
      }
      if (state.pendingTabCreations.get(tabId) === pending) {
        state.pendingTabCreations.delete(tabId);
      }
      parts.sendToRenderer('tab-reloading-end', { tabId });
      return null;
    },
  };
}
