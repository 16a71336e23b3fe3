import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { crashStateOf } from './crash-state';

export interface FollowedTab {
  tabId: string;
  tab: TabView;
}

/** Tries a page again that was lost. */
export function reloadAutomatically(
  parts: TabWindowParts,
  { tabId, tab }: FollowedTab,
  reason: string,
): void {
  const crashes = crashStateOf(parts.state, tabId);
  crashes.retryAttempts++;
  const { retryAttempts } = crashes;
  parts.log('INFO', 'Auto-reloading tab', { tabId, reason, retryAttempts });
  reloadPage(tab);
}

export function reloadPage({ page, firstUrl }: Pick<TabView, 'page' | 'firstUrl'>): void {
  const url = page.getURL();
  // Nothing was shown yet that a reload could bring back.
  if (url === '' || url === 'about:blank') page.loadURL(firstUrl).catch(() => undefined);
  else page.reload();
}
