import { parseAddress } from '@common/sign-in/address';
import { onConsoleLine } from '../console-lines';
import type { TabView } from '../state';

/** Longer than any report, with every character escaped. */
const MAX_LENGTH = 16_384;
/** No page has that much to say; what comes beyond it is dropped. */
const MOST_AT_ONCE = { count: 100, periodMs: 6000 };

/**
 * Hears what our scripts report from the pages of the tab's own site. What outside pages and frames
 * write to the console of the same tab doesn't count. The site's own pages can write such lines
 * themselves, so a report may ask for nothing that such a page couldn't have anyway.
 */
export function onSiteReport(
  { page, accountRootUrl }: TabView,
  marker: string,
  listener: (report: string) => void,
): void {
  const host = parseAddress(accountRootUrl)?.host;
  let periodStart = 0;
  let count = 0;

  function isOfSite(address: string): boolean {
    const url = parseAddress(address);
    return url?.protocol === 'https:' && url.host === host;
  }

  onConsoleLine(page, marker, (report, frame) => {
    if (report.length > MAX_LENGTH || !frame || frame.isDestroyed()) return;
    if (!isOfSite(page.getURL()) || !isOfSite(frame.origin)) return;
    const now = Date.now();
    if (Math.abs(now - periodStart) >= MOST_AT_ONCE.periodMs) {
      periodStart = now;
      count = 0;
    }
    if (++count <= MOST_AT_ONCE.count) listener(report);
  });
}
