import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { APART_FROM_PAGE } from './page-script';
import { PROJECT_SCRIPT, type ProjectOnPage } from './project-color-script';

/** A project's header may be drawn long after its page has loaded. */
const RETRY_MS = 1500;
const MAX_RETRIES = 3;

export interface ProjectColors {
  /** Reads the colour of the project on the tab's page and tells the strip. */
  extractProjectColor(tabId: string, tab: TabView): void;
}

export function createProjectColors(parts: TabWindowParts): ProjectColors {
  const { state } = parts;
  /** The last time that each page was asked, with its next retry. */
  const readings = new WeakMap<TabView, { retry?: NodeJS.Timeout }>();

  async function read(tabId: string, tab: TabView, attempt: number): Promise<void> {
    const reading: { retry?: NodeJS.Timeout } = {};
    clearTimeout(readings.get(tab)?.retry);
    readings.set(tab, reading);
    const answer = await tab.page.executeJavaScriptInIsolatedWorld(APART_FROM_PAGE, [
      { code: PROJECT_SCRIPT },
    ]);
    const isCurrent = readings.get(tab) === reading && parts.getLiveView(tabId) === tab;
    if (!isCurrent || !parts.window) return;

    const { isProjectPage, color } = answer as ProjectOnPage;
    if (!color) {
      if (tab.page.isLoading()) return;
      if (isProjectPage && attempt < MAX_RETRIES) {
        reading.retry = setTimeout(() => start(tabId, tab, attempt + 1), RETRY_MS);
        return;
      }
      if (isProjectPage && state.tabProjectColor.get(tabId)) return;
    }
    state.tabProjectColor.set(tabId, color);
    parts.sendToRenderer('tab-project-color-updated', { tabId, color });
  }

  function start(tabId: string, tab: TabView, attempt: number): void {
    if (parts.getLiveView(tabId) !== tab) return;
    read(tabId, tab, attempt).catch((error: unknown) => {
      // The next page cut the reading off, and is read itself.
      if (tab.page.isDestroyed() || tab.navigating) return;
      parts.log('ERROR', 'Color extraction failed', { tabId, error: String(error) });
    });
  }

  return { extractProjectColor: (tabId, tab) => start(tabId, tab, 0) };
}
