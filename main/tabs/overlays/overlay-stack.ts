import type { Point } from '@common/bridge/overlays';
import type { OverlayTheme } from '@common/bridge/port';
import { TAB_LAYOUT } from '@common/tabs/tab-layout';
import { THEME_COLORS } from '@common/theme';
import { screen, type Rectangle, type WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import type { ContentArea } from './placement';

/** The window's six overlays together. */
export interface OverlayStack {
  /** Puts the attached ones on top in their order; for whoever adds a view to the window. */
  raiseOverlays(): void;
  repositionOverlays(): void;
  /** Hides the find bar, the menus and the palette, without moving the focus. */
  dismissOverlays(): void;
  /** One of those four is open: pages below don't take the focus. */
  isInteractiveOpen(): boolean;
  /** Where on the screen that one of them shows that has the keyboard. */
  placeInUse(): Rectangle | null;
  /** Keeps keys on the page that are meant for an overlay on its way. */
  armEarlyKeys(page: WebContents): void;
  /** Their pages, the lowest first. */
  openPages(): WebContents[];
  /** The window's background colour has changed, and the theme with it. */
  sendTheme(): void;
  /** Those of the topmost open one. False when there is none. */
  openDevTools(): boolean;
  destroyOverlays(): void;

  overlayTheme(): OverlayTheme;
  /** Null without a window. */
  contentArea(): ContentArea | null;
  /** The content below the strip; null without a window. */
  menuOverlayBounds(): Rectangle | null;
  /** A point of the strip's page, as a page in the menu area sees it. */
  toMenuAnchor(anchor: unknown): Point;
}

const TOP = TAB_LAYOUT.TAB_BAR_TOTAL_HEIGHT;

export function createOverlayStack(parts: TabWindowParts): OverlayStack {
  /** The lowest first. */
  const interactive = () => [parts.findBar, parts.accountMenu, parts.tabMenu, parts.commandPalette];
  const overlays = () =>
    [
      parts.findBar,
      parts.downloads,
      parts.toasts,
      parts.accountMenu,
      parts.tabMenu,
      parts.commandPalette,
    ].map(({ overlay }) => overlay);

  function overlayTheme(): OverlayTheme {
    const color = parts.window?.getBackgroundColor().toLowerCase();
    return color === THEME_COLORS.DARK ? 'dark' : 'light';
  }

  function contentArea(): ContentArea | null {
    const bounds = parts.window?.getContentBounds();
    if (!bounds) return null;
    const { workArea } = screen.getDisplayMatching(bounds);
    const beyond = bounds.x + bounds.width - (workArea.x + workArea.width);
    const { width, height } = bounds;
    return { width, height, top: TOP, rightInset: Math.max(beyond, 0) };
  }

  return {
    raiseOverlays() {
      const attached = overlays().filter((overlay) => overlay.isAttached());
      const top = parts.window?.contentView.children.slice(-attached.length) ?? [];
      // Raising makes a view draw anew.
      if (attached.every(({ view }, index) => view === top[index])) return;
      for (const overlay of attached) overlay.raise();
    },
    repositionOverlays() {
      for (const overlay of overlays()) overlay.reposition();
    },
    dismissOverlays() {
      // One that was asked for and is still to open belongs to the tabs to come.
      for (const part of interactive()) if (part.overlay.isOpen) part.dismiss();
    },
    isInteractiveOpen: () => interactive().some(({ overlay }) => overlay.isOpen),
    placeInUse() {
      const places = interactive().map(({ overlay }) => overlay.placeInUse());
      return places.find((place) => place !== null) ?? null;
    },
    armEarlyKeys(page) {
      page.on('before-input-event', (event, input) => {
        if (event.defaultPrevented) return;
        const isKept = interactive().some(({ overlay }) => overlay.keepKey(input));
        if (isKept) event.preventDefault();
      });
    },
    openPages: () => interactive().flatMap(({ overlay }) => (overlay.isOpen && overlay.page) || []),
    sendTheme() {
      const theme = overlayTheme();
      for (const overlay of overlays()) overlay.sendTheme(theme);
    },
    openDevTools() {
      const open = interactive().findLast(({ overlay }) => overlay.isOpen);
      return open?.overlay.openDevTools() ?? false;
    },
    destroyOverlays() {
      for (const part of [parts.toasts, parts.downloads, ...interactive()]) part.destroy();
    },

    overlayTheme,
    contentArea,
    menuOverlayBounds() {
      const area = contentArea();
      if (!area) return null;
      const { width, height, top, rightInset } = area;
      return {
        x: 0,
        y: top,
        width: Math.max(width - rightInset, 1),
        height: Math.max(height - top, 1),
      };
    },
    toMenuAnchor(anchor) {
      const { x, y } = (anchor ?? {}) as Record<keyof Point, unknown>;
      const point = { x: Math.round(Number(x)), y: Math.round(Number(y) - TOP) };
      return Number.isFinite(point.x) && Number.isFinite(point.y) ? point : { x: 0, y: 0 };
    },
  };
}
