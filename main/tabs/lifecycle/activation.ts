import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { maskUntilPainted } from './paint-mask';
import { letAnimate } from './still-until-shown';

export interface TabActivation {
  /** Settles when the switch's turn in the queue is over. */
  switchTab(tabId: string): Promise<void>;
  /** Takes the tab, which isn't the active one any more, out of sight. */
  deactivateTab(tabId: string): void;
  /** Makes sure that the active tab is attached, in its place and running. */
  reassertActiveTab(): void;
  /** Has the strip cover the active tab until its page has painted. */
  maskActiveTabUntilPainted(reason: string, options: { reattach: boolean }): void;
}

export function createTabActivation(parts: TabWindowParts): TabActivation {
  const { state, queue } = parts;

  async function switchTo(tabId: string): Promise<void> {
    if (state.browserViews.get(tabId)?.evicted && !(await parts.reopening.resurrectTab(tabId))) {
      parts.log('WARN', 'Tab could not be opened, staying on the current tab', { tabId });
      return;
    }
    const tab = parts.getLiveView(tabId);
    if (tab && parts.window) activate(tabId, tab);
  }

  function activate(tabId: string, tab: TabView): void {
    tab.inactive = false;
    state.activeTabId = tabId;
    state.tabLastActiveAt.set(tabId, Date.now());
    parts.visits.recordTabVisit(tabId);
    parts.log('INFO', 'Switched tab, activeTabId set', { tabId });

    parts.notifications.applyNotificationGates();
    tab.page.setAudioMuted(false);
    parts.visibility.tellPage(tab, 'visible');
    show(tab);
    letAnimate(parts, tabId, tab);
    // Not before: the new page would wait with its picture.
    for (const [otherId, other] of parts.liveViews()) {
      const isInSight = !other.inactive || parts.placement.isAttached(other);
      if (other !== tab && isInSight) deactivateTab(otherId);
    }
    parts.focus.focusActiveViewSoon(tab);
    parts.tabViews.sendNavigationState(tabId);
    parts.projectColors.extractProjectColor(tabId, tab);
    parts.title.updateWindowTitle();
    parts.firstTab.isShown();
  }

  function show(tab: TabView): void {
    if (!parts.placement.isAttached(tab)) parts.placement.attachTabView(tab);
    parts.visibility.unthrottleView(tab);
    parts.placement.applyBoundsToView(tab);
  }

  function deactivateTab(tabId: string): void {
    const tab = parts.getLiveView(tabId);
    if (!tab) return;
    tab.inactive = true;
    tab.page.setBackgroundThrottling(true);
    tab.page.setAudioMuted(true);
    parts.visibility.tellPage(tab, 'hidden');
    parts.log('DEBUG', '[tab-deactivate]', { tabId, mode: 'detached' });
    parts.placement.detachTabView(tab);
  }

  return {
    switchTab(tabId) {
      // Without an active tab, it takes the place of a closed one.
      if (state.activeTabId !== null) parts.focus.leaveStrip();
      // At once: what is opened while the tab's page is made belongs to that tab.
      if (state.activeTabId !== null && tabId !== state.activeTabId) {
        parts.findBar.stopFindInPage();
        parts.overlays.dismissOverlays();
      }
      return queue.run('Tab switch', () => switchTo(tabId));
    },
    deactivateTab,
    reassertActiveTab() {
      const tab = parts.activeView;
      if (tab && !tab.maskInFlight) show(tab);
    },
    maskActiveTabUntilPainted: (reason, options) => maskUntilPainted(parts, reason, options),
  };
}
