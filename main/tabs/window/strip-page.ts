import { loadLocalPage } from '@main/shared/windows/local-page';
import type { BrowserWindow } from 'electron';
import { armWindowKeys } from '../commands/window-keys';
import type { TabWindowParts } from '../parts';

/** A strip that ends twice within this time would go on ending. */
const CRASH_WINDOW_MS = 30_000;

/** Arms the window's own page, which holds the strip. Answers how to load it. */
export function prepareStripPage(parts: TabWindowParts, window: BrowserWindow): () => void {
  const page = window.webContents;
  parts.findBar.armKeys(page);
  armWindowKeys(parts, page);

  function load(): void {
    parts.accountChoice.stripLoads();
    const { accountUuid, initialBrandingColor } = parts.state;
    // The page draws the strip's frame from it before its script runs; the first run has none.
    const frame = accountUuid ? { color: initialBrandingColor ?? '' } : undefined;
    loadLocalPage(window, 'tab-window', frame).catch((error: unknown) => {
      parts.log('ERROR', 'The tab strip could not be loaded', { error: String(error) });
    });
  }

  let lastEnd = -Infinity;
  page.on('render-process-gone', (_event, { reason }) => {
    parts.log('ERROR', 'The tab strip ended', { reason });
    const isFirst = Date.now() - lastEnd > CRASH_WINDOW_MS;
    lastEnd = Date.now();
    // The tabs' pages live on, and the new strip takes them up.
    if (isFirst && parts.window === window) load();
  });
  return load;
}
