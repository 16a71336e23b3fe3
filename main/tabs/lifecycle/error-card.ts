import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** Moves the page aside for the card that the strip draws; `tell` has it drawn, once. */
export function showErrorCard(parts: TabWindowParts, tab: TabView, tell: () => void): void {
  if (tab.overlayHidden) return;
  tab.overlayHidden = true;
  parts.placement.parkView(tab);
  tell();
  parts.focus.focusActiveViewSoon(tab);
}

export function removeErrorCard(parts: TabWindowParts, tabId: string, tab: TabView): void {
  if (!tab.overlayHidden) return;
  tab.overlayHidden = false;
  if (parts.activeView === tab) parts.placement.applyBoundsToView(tab);
  parts.sendToRenderer('tab-load-recovered', { tabId });
}

/** The page goes with all that the strip shows of it: a tab of the next account may have its id. */
export function forgetCover({ state, sendToRenderer }: TabWindowParts, tabId: string): void {
  const tab = state.browserViews.get(tabId);
  if (!tab || tab.evicted) return;
  if (state.tabCrashState.get(tabId)?.isUnresponsive) sendToRenderer('tab-responsive', { tabId });
  if (tab.overlayHidden) sendToRenderer('tab-load-recovered', { tabId });
  if (tab.resurrecting) sendToRenderer('tab-reloading-end', { tabId });
}
