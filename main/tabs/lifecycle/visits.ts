import type { TabWindowParts } from '../parts';

export interface TabVisits {
  /** Tells the Time Assistant what the active tab shows; nothing for another tab. */
  recordTabVisit(tabId: string): void;
}

export function createTabVisits(parts: TabWindowParts): TabVisits {
  const { state, context } = parts;
  return {
    recordTabVisit(tabId) {
      const tab = tabId === state.activeTabId ? parts.activeView : null;
      if (!tab || !context.isTimeAssistantRecording() || parts.connectMode.isOnConnectPage(tab)) {
        return;
      }
      const isSiteTab = tab.type === null;
      try {
        context.dataManager.projectGuess.recordVisit({
          accountUuid: isSiteTab ? tab.accountUuid : null,
          url: isSiteTab ? tab.page.getURL() : null,
          title: tab.title,
        });
      } catch (error) {
        parts.log('WARN', 'Could not record the tab visit', { error: String(error) });
      }
    },
  };
}
