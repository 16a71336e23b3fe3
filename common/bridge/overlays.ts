import type { AccountMenuEntry } from '../accounts/records';
import type { DownloadRow, PaletteItem, TabMenuItem, ToastRow } from '../tabs/records';
import { nothing, typed } from './operation';
import { overlayPort, type OverlayTheme } from './port';

export interface Point {
  x: number;
  y: number;
}

/** How far the pointer is from where the drag began. */
export interface DragOffset {
  dx: number;
  dy: number;
}

export interface ContentSize {
  width: number;
  height: number;
}

export interface AccountMenuPayload {
  theme: OverlayTheme;
  currentAccountUuid: string | null;
  anchor: Point;
  accounts: AccountMenuEntry[];
}

/** What the overlay with the tab menu and the options menu shows. */
export interface MenuOverlayPayload {
  theme: OverlayTheme;
  source: 'tab' | 'options';
  /** Null for the options menu. */
  tabId: string | null;
  anchor: Point & { align?: 'right' };
  items: TabMenuItem[];
}

const accountMenu = overlayPort('account-menu', {
  sends: {
    'account-menu-select': typed<{ accountUuid: string }>(),
    'account-menu-open-in-tab': typed<{ accountUuid: string }>(),
    'account-menu-action': typed<{ action: 'add' | 'manage' }>(),
    'account-menu-close': nothing,
  },
  receives: { 'account-menu-open': typed<AccountMenuPayload>() },
});

const commandPalette = overlayPort('command-palette', {
  sends: {
    'command-palette-select': typed<{ id: string; text?: string }>(),
    'command-palette-close': nothing,
  },
  receives: {
    'command-palette-open': typed<{ items: PaletteItem[]; theme: OverlayTheme; isMac: boolean }>(),
  },
});

const downloadsOverlay = overlayPort('downloads-overlay', {
  sends: {
    'downloads-overlay-size': typed<ContentSize>(),
    'downloads-overlay-cancel': typed<{ id: number }>(),
    'downloads-overlay-retry': typed<{ id: number }>(),
    'downloads-overlay-open': typed<{ id: number }>(),
    'downloads-overlay-show': typed<{ id: number }>(),
    'downloads-overlay-dismiss': typed<{ id: number }>(),
    'downloads-overlay-drag-start': nothing,
    'downloads-overlay-drag-move': typed<DragOffset>(),
    'downloads-overlay-drag-end': nothing,
  },
  receives: {
    'downloads-overlay-update': typed<{
      rows: DownloadRow[];
      /** Downloads beyond the shown ones. */
      more: number;
      theme: OverlayTheme;
      now: number;
    }>(),
  },
});

const findBar = overlayPort('find-bar', {
  sends: {
    'find-bar-query-changed': typed<{ query: string }>(),
    'find-bar-close': nothing,
    'find-bar-drag-start': nothing,
    'find-bar-drag-move': typed<DragOffset>(),
    'find-bar-drag-end': nothing,
    'tab-find-in-page': typed<{
      tabId: string | null;
      text: string;
      options: { forward?: boolean; findNext?: boolean; matchCase?: boolean };
    }>(),
    'tab-stop-find-in-page': typed<{ tabId: string | null }>(),
  },
  receives: {
    'find-bar-open': typed<{ query: string; theme: OverlayTheme; tabId: string | null }>(),
    'find-in-page-result': typed<{
      tabId: string | null;
      activeMatchOrdinal?: number;
      matches?: number;
      finalUpdate?: boolean;
    }>(),
  },
});

const toastOverlay = overlayPort('toast-overlay', {
  sends: {
    'toast-overlay-size': typed<ContentSize>(),
    'toast-overlay-action': typed<{ id: number }>(),
    'toast-overlay-dismiss': typed<{ id: number }>(),
  },
  receives: { 'toast-overlay-update': typed<{ toasts: ToastRow[]; theme: OverlayTheme }>() },
});

const tabMenu = overlayPort('tab-menu', {
  sends: {
    'tab-menu-select': typed<{ command: string }>(),
    'tab-menu-close': nothing,
  },
  receives: {
    'tab-menu-open': typed<MenuOverlayPayload>(),
    'tab-menu-update': typed<{ zoomPercent: number }>(),
  },
});

/** The overlay views of the tabbed window, by the name their channels begin with. */
export const overlays = {
  'account-menu': accountMenu,
  'command-palette': commandPalette,
  'downloads-overlay': downloadsOverlay,
  'find-bar': findBar,
  'toast-overlay': toastOverlay,
  'tab-menu': tabMenu,
};

export type OverlayName = keyof typeof overlays;
