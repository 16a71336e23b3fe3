import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { addTestTab } from '../testing';

/** Adds a tab that shows a page of its account's site, "https://<account>.example/". */
export function addSiteTab(parts: TabWindowParts, tabId: string, accountUuid: string): TabView {
  const accountRootUrl = `https://${accountUuid}.example/`;
  return addTestTab(parts, tabId, { url: `${accountRootUrl}app`, accountUuid, accountRootUrl });
}

/** Writes a line to the console of the tab's page, or of a frame in it. */
export function writeLine({ page }: TabView, message: string, frameOrigin?: string): void {
  const origin = frameOrigin ?? new URL(page.getURL()).origin;
  page.emit('console-message', { message, frame: { origin, isDestroyed: () => false } });
}
