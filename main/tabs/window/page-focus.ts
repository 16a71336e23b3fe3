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
  /** What had the keyboard closes. An overlay that stays open gets it before the tab. */
  focusActiveTab(): void;
  /** The strip's rename editor takes the keyboard, or gives it back to the active tab. */
  setTabBarEditing(editing: boolean, options?: { focusPage?: boolean }): void;
  /**
   * From the page to the strip, and back. Whoever walks through the strip by keyboard also comes back
   * to it from menus.
   */
  changePane(): void;
  /** They have chosen a tab. */
  leaveStrip(): void;
}

/** Another time it would bring the window before those that were put above it meanwhile. */
function giveTo(page: WebContents | undefined): void {
  if (!page?.isFocused()) page?.focus();
}

export function createPageFocus(parts: TabWindowParts): PageFocus {
  const { state } = parts;
  /** Those that had the keyboard, the latest first. */
  let latest: WebContents[] = [];
  /** Pages that go elsewhere, until they are there. */
  const onTheirWay = new WeakSet<WebContents>();
  let isInStrip = false;

  function reasonToSkip(tab: TabView): string | null {
    if (!parts.window?.isFocused()) return 'not-focused';
    if (tab !== parts.activeView) return 'stale-view';
    // It gets the keyboard as it arrives.
    if (onTheirWay.has(tab.page) && !tab.overlayHidden) return 'navigating';
    if (parts.overlays.isInteractiveOpen()) return 'overlay';
    return state.tabBarEditing ? 'tab-bar-editing' : null;
  }

  function focusActiveViewSoon(tab: TabView): void {
    setTimeout(() => {
      if (tab.page.isDestroyed()) return;
      const reason = reasonToSkip(tab);
      if (reason) parts.log('DEBUG', '[focus-skipped]', { reason });
      // Its error card has the button, and stands in the strip's page.
      else if (isInStrip || tab.overlayHidden) giveTo(parts.window?.webContents);
      else giveTo(tab.page);
    }, FOCUS_DELAY_MS);
  }

  function focusActiveTab(): void {
    const tab = parts.activeView;
    if (parts.overlays.isInteractiveOpen()) giveBack();
    else if (tab) focusActiveViewSoon(tab);
  }

  /** Of the pages that can have it: the one that had it last, else the topmost. */
  function giveBack(): void {
    setTimeout(() => {
      if (!parts.window?.isFocused() || state.tabBarEditing) return;
      const tab = parts.activeView;
      const pages = [...(tab ? [tab.page] : []), ...parts.overlays.openPages()];
      // Whoever clicked on a page, or opened a menu from the strip, is there already.
      if (pages.some((page) => page.isFocused())) return;
      if (isInStrip) return giveTo(parts.window.webContents);
      const owner = latest.find((page) => pages.includes(page)) ?? pages.at(-1);
      if (tab?.overlayHidden && owner === tab.page) giveTo(parts.window.webContents);
      else owner?.focus();
    }, FOCUS_DELAY_MS);
  }

  return {
    follow(page) {
      page.on('focus', () => {
        latest = [page, ...latest.filter((one) => one !== page && !one.isDestroyed())];
        if (page === parts.activeView?.page) isInStrip = false;
      });
      page.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
        if (isMainFrame && !isSameDocument) onTheirWay.add(page);
      });
      page.on('did-navigate', () => {
        onTheirWay.delete(page);
        if (page === parts.activeView?.page) focusActiveTab();
      });
      page.on('did-stop-loading', () => onTheirWay.delete(page));
    },
    giveBack,
    focusActiveViewSoon,
    focusActiveTab,
    setTabBarEditing(editing, { focusPage = true } = {}) {
      state.tabBarEditing = editing;
      if (editing) parts.window?.webContents.focus();
      else if (focusPage) focusActiveTab();
    },
    changePane() {
      isInStrip = !isInStrip;
      if (!isInStrip) return focusActiveTab();
      parts.window?.webContents.focus();
      parts.sendToRenderer('tab-key-command', { command: 'focus-tabs' });
    },
    leaveStrip: () => (isInStrip = false),
  };
}
