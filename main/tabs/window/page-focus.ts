import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** What took the focus away has to be gone first. */
const FOCUS_DELAY_MS = 16;

export interface PageFocus {
  /** Gives the page the keyboard, unless something else has a better claim by then. */
  focusActiveViewSoon(tab: TabView): void;
  focusActiveTab(): void;
  /** The strip's rename editor takes the keyboard, or gives it back to the active tab. */
  setTabBarEditing(editing: boolean, options?: { focusPage?: boolean }): void;
}

export function createPageFocus(parts: TabWindowParts): PageFocus {
  const { state } = parts;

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

  return {
    focusActiveViewSoon,
    focusActiveTab,
    setTabBarEditing(editing, { focusPage = true } = {}) {
      state.tabBarEditing = editing;
      if (editing) parts.window?.webContents.focus();
      else if (focusPage) focusActiveTab();
    },
  };
}
