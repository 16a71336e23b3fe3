import type { TabWindowParts } from '../parts';
import type { AccountLink } from './account-links';

/** Has the strip open the link in a new tab of its account. */
export function openPastedLink(parts: TabWindowParts, { url, accountUuid }: AccountLink): void {
  const { window } = parts;
  if (window?.isMinimized()) window.restore();
  parts.firstTab.whenShown(() => parts.sendToRenderer('tab-new-window', { url, accountUuid }));
}

/** Loads the link in a tab of its account, once all tabs that were asked for are there. */
export function loadPastedLink(
  parts: TabWindowParts,
  tabId: string,
  { url, accountUuid }: AccountLink,
): Promise<void> {
  return parts.queue.run('Pasted link', () => {
    const tab = parts.state.browserViews.get(tabId);
    if (tab?.accountUuid !== accountUuid) return;
    if (tab.evicted) tab.evictedUrl = url;
    else if (tab.page.isDestroyed()) return;
    else parts.unsavedInput.leave(tab, () => void tab.page.loadURL(url).catch(() => undefined));
    const { window } = parts;
    if (window?.isMinimized()) window.restore();
    parts.sendToRenderer('tab-menu-command', { tabId, command: 'paste-link' });
  });
}
