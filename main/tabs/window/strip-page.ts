import { reviveEndedPage } from '@main/shared/windows/ended-pages';
import { loadLocalPage } from '@main/shared/windows/local-page';
import type { BrowserWindow } from 'electron';
import { armWindowKeys } from '../commands/window-keys';
import type { TabWindowParts } from '../parts';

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

  reviveEndedPage(page, {
    note: (end) => parts.log('ERROR', 'The tab strip ended', end),
    // The tabs' pages live on, and the new strip takes them up.
    load: () => parts.window === window && load(),
  });
  return load;
}
