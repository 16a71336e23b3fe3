import type { Desktop } from '@dev/desktop/driver';
import type { Page } from 'playwright-core';

const CONTENT = `<!doctype html>
<title>Plain page</title>
<button onclick="desktop.closeQuickLogTimeWindow()">Close</button>`;

const plainPages = new WeakSet<Page>();

/**
 * A page that has the bridge and nothing of its own, so that a test can ask for what it likes. It
 * takes the place of Quick Log Time's, whose window is a shortcut away in every mode of the app.
 */
export async function openPlainPage(app: Desktop): Promise<Page> {
  await app.pressShortcut('CommandOrControl+Alt+L');
  const page = await app.waitForWindow('quick-log-time-window');
  if (plainPages.has(page)) return page;
  plainPages.add(page);
  await page.waitForLoadState();
  const address = page.url();
  await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body: CONTENT }));
  await page.reload();
  await page.unroute(address);
  return page;
}
