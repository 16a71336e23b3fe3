import type {
  SavedTab,
  StripTab,
  TabMenuItem,
  TabToSave,
  TabType,
  ToastRequest,
} from '../tabs/records';
import type { TimerStartResult } from '../timers/records';
import type { Platform } from '../shell/records';
import { nothing, request, typed } from './operation';
import type { DragOffset, Point } from './overlays';
import { port } from './port';

interface TabRef {
  tabId: string;
}

export interface TabCreateRequest extends TabRef {
  url: string;
  type: TabType | null;
  /** The last one received: a request of an earlier epoch is dropped. */
  accountEpoch?: number;
  accountUuid: string | null;
  pinned: boolean;
  isHomeTab: boolean;
  lazy?: boolean;
  title: string;
}

/** What a strip starts from, for an account without saved tabs and for one with. */
interface StripStart {
  platform: Platform;
  isDev: boolean;
  brandingColor: string | null;
  ensureTimeAssistantTab: boolean;
  accountEpoch: number;
  accountUuid: string | null;
}

export interface TabInit extends StripStart {
  url: string;
  title: string;
  isHomeTab: boolean;
}

export interface RestoreTabs extends StripStart {
  tabs: SavedTab[];
  activeTabId: string | null;
  accountName: string | null;
}

/** The tabs as the command palette lists them. */
export interface PaletteTabs {
  activeTabId: string | null;
  canReopenClosedTab: boolean;
  tabs: Pick<
    StripTab,
    'id' | 'title' | 'customTitle' | 'accountUuid' | 'type' | 'pinned' | 'isHomeTab'
  >[];
}

/** A kept tab that goes back to its own account. */
export type ReturnedTab = Pick<
  StripTab,
  'id' | 'url' | 'title' | 'projectColor' | 'customTitle' | 'accountUuid'
>;

/** Whether a tab that somebody closes may go: its page may hold input that isn't saved. */
export const mayCloseTab = request('tab-may-close', typed<(tabId: string) => boolean>());

/** The page of the tab strip and the main process, about tabs and the tabbed window. */
export const tabStripPort = port({
  sends: {
    'tab-window-ready': nothing,
    'tab-create': typed<TabCreateRequest>(),
    'tab-switch': typed<TabRef>(),
    'tab-close': typed<TabRef>(),
    'tab-reload': typed<TabRef>(),
    'tab-recover': typed<TabRef>(),
    'tab-go-back': typed<TabRef>(),
    'tab-go-forward': typed<TabRef>(),
    'tab-set-pinned': typed<TabRef & { pinned: boolean }>(),
    'tab-return-to-account': typed<{ tab: ReturnedTab }>(),
    'tab-rename-editing': typed<{ editing: boolean; focusPage?: boolean }>(),
    'tab-copy-url': typed<{ url: string }>(),
    'tab-bar-paste-link': nothing,
    'save-tab-state': typed<{
      tabs: TabToSave[];
      activeTabId: string | null;
      accountUuid: string | null;
    }>(),
    'start-timer-for-active-tab': nothing,

    'tab-window-toast': typed<ToastRequest>(),
    'tab-window-toast-hide': typed<{ key: string }>(),
    'account-menu-request-open': typed<{ anchor: Point & { width: number; height: number } }>(),
    'tab-menu-request-open': typed<
      TabRef & { anchor: Point; items: TabMenuItem[]; isToggle: boolean }
    >(),
    'options-menu-request-open': typed<{ anchor: Point; isToggle: boolean }>(),
    'command-palette-request-open': typed<PaletteTabs>(),

    'tab-window-minimize': nothing,
    'close-web-view-window': nothing,
    'tab-window-open-devtools': nothing,
    'window-toggle-maximize': nothing,
    'window-titlebar-double-click': nothing,
    'window-drag-start': nothing,
    'window-drag-move': typed<DragOffset>(),
    'window-drag-end': nothing,
  },
  receives: {
    'tab-init': typed<TabInit>(),
    'restore-tabs': typed<RestoreTabs>(),
    'tab-title-updated': typed<TabRef & { title: string }>(),
    'tab-url-updated': typed<TabRef & { url: string }>(),
    'tab-project-color-updated': typed<TabRef & { color: string | null }>(),
    'tab-new-window': typed<{
      url: string;
      type?: TabType | null;
      accountUuid?: string | null;
      pinned?: boolean;
      title?: string;
    }>(),
    'navigation-state-updated': typed<TabRef & { canGoBack: boolean; canGoForward: boolean }>(),
    'tab-close-after-download': typed<TabRef>(),
    'close-active-tab': nothing,
    'open-time-assistant-tab': nothing,
    'tab-menu-command': typed<TabRef & { command: string }>(),
    'options-menu-command': typed<{ command: string }>(),
    /** A menu that closes when something beside it is pressed. */
    'menu-open-changed': typed<{ isOpen: boolean }>(),
    'command-palette-collect': nothing,
    'command-palette-command': typed<{ command: string }>(),
    'tab-key-command': typed<{ command: string; index?: number }>(),
    'start-timer-for-tab-result': typed<TimerStartResult>(),
    'tabs-removed': typed<{ tabIds: string[] }>(),
    'tab-activate-requested': typed<TabRef>(),
    'tabs-account-id-changed': typed<{ fromId: string; toId: string }>(),

    'tab-load-failed': typed<
      TabRef & { errorCode: number; errorDescription: string; url: string }
    >(),
    'tab-crashed': typed<TabRef & { reason: string; exitCode: number; crashCount: number }>(),
    'tab-load-recovered': typed<TabRef>(),
    'tab-unresponsive': typed<TabRef>(),
    'tab-responsive': typed<TabRef>(),
    /** Unloaded to save memory: it loads again when it is shown. */
    'tab-evicted': typed<TabRef>(),
    'tab-reloading-start': typed<TabRef>(),
    'tab-reloading-end': typed<TabRef>(),
  },
});
