import { loggableUrl } from '@main/shared/logger';
import type { TabWindowParts } from '../parts';
import { unloadedPlaceholder } from '../state';

/** Under pressure tabs go earlier, but none that was used just now. */
const LEAST_IDLE_MS = 60_000;

export interface TabEviction {
  /**
   * Unloads tabs that nobody used for that long: the one idle for longest, under pressure all.
   * Answers how many.
   */
  evictIdleTabs(options: { idleThresholdMs: number; memoryPressure?: boolean }): number;
}

export function createTabEviction(parts: TabWindowParts): TabEviction {
  const { state } = parts;

  function evictTab(tabId: string): boolean {
    const tab = parts.getLiveView(tabId);
    if (!tab || tabId === state.activeTabId || parts.connectMode.isConnectInTab(tab)) return false;
    const { page, title, type, accountUuid, spared } = tab;
    const url = page.getURL();
    if (url === '' || url === 'about:blank') return false;
    parts.closing.discardView(tabId);
    const placeholder = unloadedPlaceholder({ url, title, type, accountUuid, spared });
    state.browserViews.set(tabId, placeholder);
    parts.log('INFO', 'Evicted tab', { tabId, savedUrl: loggableUrl(url) });
    parts.sendToRenderer('tab-evicted', { tabId });
    return true;
  }

  return {
    evictIdleTabs({ idleThresholdMs, memoryPressure = false }) {
      if (!parts.window || idleThresholdMs <= 0) return 0;
      const threshold = memoryPressure
        ? Math.max(idleThresholdMs / 2, LEAST_IDLE_MS)
        : idleThresholdMs;
      const now = Date.now();
      const speaking = parts.notifications.tabSpeakingForCurrentAccount();
      const idle = parts
        .liveViews()
        .filter(([tabId, { type }]) => type === null && tabId !== speaking)
        .map(([tabId]) => ({ tabId, idleMs: now - (state.tabLastActiveAt.get(tabId) ?? 0) }))
        .filter(({ idleMs }) => idleMs >= threshold)
        .sort((one, other) => other.idleMs - one.idleMs);

      let evicted = 0;
      for (const { tabId } of idle) {
        if (evictTab(tabId)) evicted++;
        if (evicted > 0 && !memoryPressure) break;
      }
      return evicted;
    },
  };
}
