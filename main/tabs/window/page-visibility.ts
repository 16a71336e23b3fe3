import { executeInAllFrames } from '../page-frames';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

type Visibility = 'visible' | 'hidden';

export interface PageVisibility {
  /** Tells the page and its frames that they are seen, or not. In a hidden window none is. */
  tellPage(tab: TabView, visibility: Visibility): void;
  /** Lets the view run at full speed, or as fast as a hidden window may. */
  unthrottleView(tab: TabView): void;
  /** Settles when the page has drawn two frames; fails when it goes away. */
  waitForPaintFrame(tab: TabView): Promise<void>;
  /** After a change of power: only the active view runs at full speed. */
  updateBackgroundThrottling(): void;
  onWindowHidden(): void;
  onWindowRevealed(reason: string): void;
}

export function createPageVisibility(parts: TabWindowParts): PageVisibility {
  const { state } = parts;
  let isWindowHidden = false;

  function tellPage({ page }: TabView, visibility: Visibility): void {
    void executeInAllFrames(page, visibilityScript(isWindowHidden ? 'hidden' : visibility));
  }

  function unthrottleView({ page }: TabView): void {
    if (!page.isDestroyed()) page.setBackgroundThrottling(state.windowThrottled);
  }

  return {
    tellPage,
    unthrottleView,

    async waitForPaintFrame({ page }) {
      if (page.isDestroyed()) throw new Error('no view');
      await page.executeJavaScript(TWO_FRAMES);
    },

    updateBackgroundThrottling() {
      for (const [tabId, { page }] of parts.liveViews()) {
        if (tabId !== state.activeTabId) page.setBackgroundThrottling(true);
      }
    },

    onWindowHidden() {
      isWindowHidden = true;
      const tab = parts.activeView;
      if (tab) tellPage(tab, 'hidden');
      if (!minimizeThrottleIsSafe()) return;
      state.windowThrottled = true;
      tab?.page.setBackgroundThrottling(true);
    },

    onWindowRevealed(reason) {
      isWindowHidden = false;
      const tab = parts.activeView;
      if (tab) tellPage(tab, 'visible');
      if (state.windowThrottled && parts.window?.isMinimized() === false) {
        state.windowThrottled = false;
        if (tab && !parts.placement.isAttached(tab)) parts.placement.attachTabView(tab);
        if (tab) unthrottleView(tab);
      }
      if (!state.windowWasSuspended) {
        parts.activation.reassertActiveTab();
        return;
      }
      // A tab that is being reopened is masked when its page has loaded.
      if (tab?.resurrecting) return;
      state.windowWasSuspended = false;
      parts.activation.maskActiveTabUntilPainted(reason, { reattach: true });
    },
  };
}

const TWO_FRAMES = `new Promise((done) => {
  requestAnimationFrame(() => requestAnimationFrame(() => done()));
})`;

function visibilityScript(visibility: Visibility): string {
  return `(() => {
    const define = (name, value) =>
      Object.defineProperty(document, name, { configurable: true, get: () => value });
    define('visibilityState', '${visibility}');
    define('hidden', ${visibility === 'hidden'});
    document.dispatchEvent(new Event('visibilitychange'));
  })()`;
}

/** Earlier versions don't paint again what was throttled while the window was hidden. */
export function minimizeThrottleIsSafe(version = process.versions.electron): boolean {
  const major = /^(\d+)(?:\.|$)/.exec(version ?? '')?.[1];
  return Number(major) >= 45;
}
