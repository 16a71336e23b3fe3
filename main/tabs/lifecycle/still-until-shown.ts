import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** Nothing moves: the page stands as it will when it is first shown. */
const NO_ANIMATIONS = `*, *::before, *::after {
  animation-duration: 0s !important;
  transition-duration: 0s !important;
}`;

/** The first frame that is seen must not be the beginning of an animation. */
const RELEASE_DELAY_MS = 50;

/** Keeps a new tab's pages from animating until the tab is first activated. */
export function keepStillUntilShown(parts: TabWindowParts, tabId: string, tab: TabView): void {
  const { page } = tab;
  const waits = parts.state.tabsAwaitingActivation;
  waits.add(tabId);
  page.on('dom-ready', async () => {
    // The style went with the document before this one.
    tab.suppressAnimationsKey = null;
    if (!waits.has(tabId)) return;
    try {
      const key = await page.insertCSS(NO_ANIMATIONS, { cssOrigin: 'user' });
      if (waits.has(tabId)) tab.suppressAnimationsKey = key;
      else await page.removeInsertedCSS(key);
    } catch {
      // The page went away, and its style with it.
    }
  });
}

/** For a tab that is activated. */
export function letAnimate({ state }: TabWindowParts, tabId: string, tab: TabView): void {
  const { page, suppressAnimationsKey: key } = tab;
  if (!state.tabsAwaitingActivation.delete(tabId) || key === null) return;
  tab.suppressAnimationsKey = null;
  setTimeout(() => {
    if (!page.isDestroyed()) page.removeInsertedCSS(key).catch(() => undefined);
  }, RELEASE_DELAY_MS);
}
