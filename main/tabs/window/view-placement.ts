import { TAB_LAYOUT } from '@common/tabs/tab-layout';
import { WINDOW_DIMENSIONS } from '@main/shared/windows/dimensions';
import type { Rectangle } from 'electron';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** Where a view loads and paints without being seen. */
const PARKED_X = -10_000;

export interface ViewPlacement {
  /** The content below the strip; null without a window. */
  contentAreaBounds(x?: number): Rectangle | null;
  /** Puts the view into the window, below the overlays. */
  attachTabView(tab: TabView): void;
  detachTabView(tab: TabView): void;
  isAttached(tab: TabView): boolean;
  /** Shows an attached view, unless something else is shown in its place. */
  applyBoundsToView(tab: TabView): void;
  /** Keeps an attached view painting, out of sight. */
  parkView(tab: TabView): void;
  /** After the window's size or place has changed. */
  updateBrowserViewBounds(): void;
}

export function createViewPlacement(parts: TabWindowParts): ViewPlacement {
  function contentAreaBounds(x = 0): Rectangle | null {
    const { window } = parts;
    if (!window) return null;
    const { width, height } = window.getContentBounds();
    const y = TAB_LAYOUT.TAB_BAR_TOTAL_HEIGHT;
    const { minWidth } = WINDOW_DIMENSIONS.WEB_VIEW;
    return { x, y, width: Math.max(width, minWidth), height: Math.max(height - y, 1) };
  }

  function place({ view, page }: TabView, x: number): void {
    const bounds = contentAreaBounds(x);
    if (bounds && !page.isDestroyed()) view.setBounds(bounds);
  }

  function isAttached({ view }: TabView): boolean {
    return parts.window?.contentView.children.includes(view) ?? false;
  }

  function attachTabView({ view, page }: TabView): void {
    if (page.isDestroyed()) return;
    parts.window?.contentView.addChildView(view, 0);
    parts.overlays.raiseOverlays();
  }

  function applyBoundsToView(tab: TabView): void {
    if (!tab.overlayHidden && !tab.resurrecting) place(tab, 0);
  }

  return {
    contentAreaBounds,
    attachTabView,
    detachTabView(tab) {
      if (isAttached(tab)) parts.window?.contentView.removeChildView(tab.view);
    },
    isAttached,
    applyBoundsToView,
    parkView: (tab) => place(tab, PARKED_X),
    updateBrowserViewBounds() {
      parts.overlays.repositionOverlays();
      const tab = parts.activeView;
      if (!tab) return;
      applyBoundsToView(tab);
      if (isAttached(tab)) return;
      parts.log('WARN', '[resize] active view was detached — reconciling');
      attachTabView(tab);
    },
  };
}
