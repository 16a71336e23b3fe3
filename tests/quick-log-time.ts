import type { Desktop } from '@dev/desktop/driver';
import type { Page } from 'playwright-core';

/** Opens the window that is a shortcut away in every mode of the app: a page with its bridge. */
export async function openQuickLogTime(app: Desktop): Promise<Page> {
  await app.shortcuts.press('CommandOrControl+Alt+L');
  return app.waitForWindow('quick-log-time-window');
}
