import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** Moves the page aside for the card that the strip draws; `tell` has it drawn, once. */
export function showErrorCard(parts: TabWindowParts, tab: TabView, tell: () => void): void {
  if (tab.overlayHidden) return;
  tab.overlayHidden = true;
  parts.placement.parkView(tab);
  tell();
}

export function removeErrorCard(parts: TabWindowParts, tabId: string, tab: TabView): void {
  if (!tab.overlayHidden) return;
  tab.overlayHidden = false;
  if (parts.activeView === tab) parts.placement.applyBoundsToView(tab);
  parts.sendToRenderer('tab-load-recovered', { tabId });
}
