import type { Point } from '@common/bridge/overlays';
import type { StripTab } from '@common/tabs/records';
import { buildTabMenuItems } from '@common/tabs/tab-menu';
import type { StripChannels } from './channels';
import type { StripState } from './state';

interface MenuOptions {
  /** From the menu's own button, which closes the menu when it is open. */
  isToggle?: boolean;
}

/** Asks for the menus; they are drawn over the tabs' pages, outside this page. */
interface StripMenus {
  openTabMenu(tab: StripTab, anchor: Point, options?: MenuOptions): void;
  openOptionsMenu(anchor: Point, options?: MenuOptions): void;
  openAccountMenu(button: DOMRect | undefined): void;
}

export function createStripMenus(state: StripState, channels: StripChannels): StripMenus {
  return {
    openTabMenu(tab, anchor, { isToggle = false } = {}) {
      const items = buildTabMenuItems(tab, state.tabs);
      channels.send('tab-menu-request-open', { tabId: tab.id, anchor, items, isToggle });
    },
    openOptionsMenu(anchor, { isToggle = false } = {}) {
      channels.send('options-menu-request-open', { anchor, isToggle });
    },
    openAccountMenu(button) {
      if (!button) return;
      const { left: x, bottom: y, width, height } = button;
      channels.send('account-menu-request-open', { anchor: { x, y, width, height } });
    },
  };
}
