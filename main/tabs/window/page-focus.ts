import type { WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** What took the focus away has to be gone first. */
const FOCUS_DELAY_MS = 16;

export interface PageFocus {
  /** Remembers of a tab's page, or an overlay's, that it had the keyboard. */
  follow(page: WebContents): void;
  /**
   * The window is active again: the system gives the keyboard to the strip's page, and it belongs to
   * the page that had it before.
   */
  giveBack(): void;
  /** Gives the page the keyboard, unless something else has a better claim by then. */
  focusActiveViewSoon(tab: TabView): void;
  focusActiveTab(): void;
  /** The strip's rename editor takes the keyboard, or gives it back to the active tab. */
  setTabBarEditing(editing: boolean, options?: { focusPage?: boolean }): void;
}

export function createPageFocus(parts: TabWindowParts): PageFocus {
  const { state } = parts;
  let last: WebContents | null = null;

  function reasonToSkip(tab: TabView): string | null {
    if (!parts.window?.isFocused()) return 'not-focused';
    if (tab !== parts.activeView) return 'stale-view';
    if (tab.navigating) return 'navigating';
    if (parts.overlays.isInteractiveOpen()) return 'overlay';
    return state.tabBarEditing ? 'tab-bar-editing' : null;
  }

  function focusActiveViewSoon(tab: TabView): void {
    setTimeout(() => {
      if (tab.page.isDestroyed()) return;
      const reason = reasonToSkip(tab);
      if (reason) parts.log('DEBUG', '[focus-skipped]', { reason });
      else tab.page.focus();
    }, FOCUS_DELAY_MS);
  }

  function focusActiveTab(): void {
    const tab = parts.activeView;
    if (tab) focusActiveViewSoon(tab);
  }

  /** Of the pages that can have it: the one that had it last, else the topmost. */
  function ownerOfKeyboard(): WebContents | undefined {
    const tab = parts.activeView;
    const pages = [...(tab ? [tab.page] : []), ...parts.overlays.openPages()];
    return pages.find((page) => page === last) ?? pages.at(-1);
  }

  return {
    follow(page) {
      page.on('focus', () => (last = page));
    },
    giveBack() {
      setTimeout(() => {
        const { window } = parts;
        // Whoever came back by a click on a page is there already.
        const isWithStrip = window?.isFocused() && window.webContents.isFocused();
        if (isWithStrip && !state.tabBarEditing) ownerOfKeyboard()?.focus();
      }, FOCUS_DELAY_MS);
    },
    focusActiveViewSoon,
    focusActiveTab,
    setTabBarEditing(editing, { focusPage = true } = {}) {
      state.tabBarEditing = editing;
      if (editing) parts.window?.webContents.focus();
      else if (focusPage) focusActiveTab();
    },
  };
}
