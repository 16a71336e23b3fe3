/** The strip's geometry in pixels, for its page and for the views that the main process lays below. */
export const TAB_LAYOUT = {
  TAB_BAR_HEIGHT: 40,
  /** The coloured strip under the tabs. */
  THEME_STRIP_HEIGHT: 10,
  /** Both together: the sites' pages begin here. */
  TAB_BAR_TOTAL_HEIGHT: 50,
  /** While there is no tab but Home. */
  TAB_WIDTH_DEFAULT: 150,
  TAB_WIDTH_MAX: 240,
  TAB_WIDTH_HOME: 225,
  /** Room for the window buttons of macOS. */
  TRAFFIC_LIGHTS_PADDING: 88,
  TAB_WIDTH_MIN: 40,
  TAB_WIDTH_HIDE_CLOSE: 90,
  TAB_WIDTH_HIDE_DOT: 70,
  TAB_WIDTH_HIDE_MENU: 72,
  TAB_WIDTH_COMPACT: 70,
  /** Tabs of several accounts also carry an avatar. */
  TAB_WIDTH_MIN_MIXED: 104,
  TAB_WIDTH_HIDE_CLOSE_MIXED: 150,
  TAB_WIDTH_HIDE_DOT_MIXED: 120,
  TAB_GAP: 2,
  NEW_TAB_BUTTON_WIDTH: 40,
  SCROLL_STEP: 150,
  SCROLL_ARROW_WIDTH: 24,
} as const;

/** The narrowest tab, and the widths below which a tab loses its close button and colour dot. */
export interface TabWidthLimits {
  min: number;
  hideClose: number;
  hideDot: number;
}

export function tabWidthLimits(hasMixedAccounts: boolean): TabWidthLimits {
  return hasMixedAccounts
    ? {
        min: TAB_LAYOUT.TAB_WIDTH_MIN_MIXED,
        hideClose: TAB_LAYOUT.TAB_WIDTH_HIDE_CLOSE_MIXED,
        hideDot: TAB_LAYOUT.TAB_WIDTH_HIDE_DOT_MIXED,
      }
    : {
        min: TAB_LAYOUT.TAB_WIDTH_MIN,
        hideClose: TAB_LAYOUT.TAB_WIDTH_HIDE_CLOSE,
        hideDot: TAB_LAYOUT.TAB_WIDTH_HIDE_DOT,
      };
}

interface Extent {
  left: number;
  right: number;
}

/** Left between a tab that was scrolled into view and the edge. */
const REVEAL_MARGIN = 4;

/** How far the strip has to scroll to show a tab whole; `inset` is covered on both sides. */
export function scrollToRevealTab(tab: Extent, strip: Extent, inset: number): number {
  const fromLeft = tab.left - strip.left - inset;
  if (fromLeft < 0) return fromLeft - REVEAL_MARGIN;
  const fromRight = tab.right - strip.right + inset;
  return fromRight > 0 ? fromRight + REVEAL_MARGIN : 0;
}

/** What the strip's page lays over a tab. */
export const TAB_OVERLAY_MODE = {
  ERROR: 'error',
  CRASH: 'crash',
  RELOADING: 'reloading',
} as const;

export type TabOverlayMode = (typeof TAB_OVERLAY_MODE)[keyof typeof TAB_OVERLAY_MODE];
