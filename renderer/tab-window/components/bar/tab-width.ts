import { TAB_LAYOUT, tabWidthLimits } from '@common/tabs/tab-layout';

const { TAB_GAP, NEW_TAB_BUTTON_WIDTH, TAB_WIDTH_DEFAULT, TAB_WIDTH_MAX } = TAB_LAYOUT;

interface TabRow {
  /** Tabs that share the room; the lead tab has its own. */
  count: number;
  /** Pixels for them and the new-tab button. */
  areaWidth: number;
  hasMixedAccounts: boolean;
}

interface TabRowLayout {
  tabWidth: number;
  showCloseButton: boolean;
  showColorDot: boolean;
  showTabMenuButton: boolean;
  isCompact: boolean;
  /** The tabs are as narrow as they get, and still don't fit. */
  isOverflowing: boolean;
}

export function layOutTabs({ count, areaWidth, hasMixedAccounts }: TabRow): TabRowLayout {
  const { min, hideClose, hideDot } = tabWidthLimits(hasMixedAccounts);
  const reserved = count * TAB_GAP + NEW_TAB_BUTTON_WIDTH;
  const fitting = Math.floor((areaWidth - reserved) / count);
  const tabWidth =
    count === 0 ? TAB_WIDTH_DEFAULT : Math.min(Math.max(fitting, min), TAB_WIDTH_MAX);
  return {
    tabWidth,
    showCloseButton: tabWidth >= hideClose,
    showColorDot: tabWidth >= hideDot,
    showTabMenuButton: tabWidth >= TAB_LAYOUT.TAB_WIDTH_HIDE_MENU,
    isCompact: tabWidth < TAB_LAYOUT.TAB_WIDTH_COMPACT,
    isOverflowing: areaWidth > 0 && count > 0 && count * tabWidth + reserved > areaWidth + 1,
  };
}

/**
 * The room that the tabs keep after one of them was closed with the pointer, so that the next close
 * button comes to lie under it: the others stay as wide as they are, or grow up to where the last
 * one ended.
 */
export function roomAfterClosing(tabWidth: number, count: number, isLast: boolean): number {
  const tabs = isLast ? count : count - 1;
  return tabs * (tabWidth + TAB_GAP) + NEW_TAB_BUTTON_WIDTH;
}
