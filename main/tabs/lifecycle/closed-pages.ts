import type { TabWindowParts } from '../parts';
import { unloadedPlaceholder } from '../state';
import type { FollowedTab } from './automatic-reload';

/**
 * A page can close itself, as those do that end a sign-in. Its tab goes with it; Home and the only
 * tab stay, and begin anew at their site.
 */
export function followOwnEnd(parts: TabWindowParts, { tabId, tab }: FollowedTab): void {
  const { state } = parts;
  tab.page.once('destroyed', () => {
    // Whoever closes a page has taken it out of the tabs before.
    if (parts.isTearingDown() || state.browserViews.get(tabId) !== tab) return;
    const url = tab.accountRootUrl ?? state.initialUrl ?? '';
    state.browserViews.set(tabId, unloadedPlaceholder({ ...tab, url }));
    // The strip waits to hear of a tab that somebody closes there, and keeps it for a reopening.
    if (!parts.unsavedInput.isClosing(tab)) {
      parts.sendToRenderer('tab-close-after-download', { tabId });
    }
    const stays = state.homeTabIds.has(tabId) || state.browserViews.size === 1;
    if (stays && state.activeTabId === tabId) void parts.activation.switchTab(tabId);
  });
}
