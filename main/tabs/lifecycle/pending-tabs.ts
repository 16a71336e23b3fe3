import type { TabWindowParts } from '../parts';
import type { PendingTab, TabView } from '../state';

/** Whether the tab is still to get the page that this request asked for. */
export function isStillWanted(parts: TabWindowParts, tabId: string, pending: PendingTab): boolean {
  return parts.state.pendingTabCreations.get(tabId) === pending && !parts.isTearingDown();
}

/** Makes the page of a requested tab; null when nobody wants it any more. */
export async function createWantedView(
  parts: TabWindowParts,
  tabId: string,
  pending: PendingTab,
): Promise<TabView | null> {
  const { url, type, accountUuid } = pending;
  if (type === null && accountUuid !== parts.state.accountUuid) {
    await parts.accountChanges.prepareOtherAccountSession(accountUuid);
    if (!isStillWanted(parts, tabId, pending)) return null;
  }
  const tab = await parts.tabViews.createTabBrowserView(tabId, url, accountUuid, { type });
  if (!tab || isStillWanted(parts, tabId, pending)) return tab;
  if (!tab.page.isDestroyed()) tab.page.close();
  return null;
}

/** Takes the new page into the window, where it loads and paints out of sight. */
export function keepNewView(
  parts: TabWindowParts,
  tabId: string,
  { pending, tab }: { pending: PendingTab; tab: TabView },
): void {
  const { state, placement } = parts;
  state.pendingTabCreations.delete(tabId);
  tab.spared = pending.spared;
  state.browserViews.set(tabId, tab);
  state.tabLastActiveAt.set(tabId, Date.now());
  placement.attachTabView(tab);
  placement.parkView(tab);
}
