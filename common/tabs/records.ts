export type TabType = 'time-assistant' | 'external';

/** One saved tab, its fields in the order of the file. */
export interface SavedTab {
  /** "home" for the Home tab. */
  id: string;
  url: string;
  title: string;
  isHomeTab: boolean;
  projectColor: string | null;
  /** Null for a page of the site. */
  type: TabType | null;
  /** The account whose session the tab uses. */
  accountUuid: string | null;
  /** Written only as true. */
  pinned?: true;
  customTitle?: string;
  order: number;
}

/** A tab as it is handed over to be saved; where it stands in its list is its order. */
export interface TabToSave extends Omit<SavedTab, 'pinned' | 'customTitle' | 'order'> {
  pinned?: boolean;
  customTitle?: string | null;
}

/** The saved tabs of one account. */
export interface TabState {
  tabs: SavedTab[];
  activeTabId: string | null;
  lastUpdated: string;
  /** Where pins of other accounts stood in this account's strip: index by tab id. */
  pinSlots?: Record<string, number>;
}

export type ToastVariant = 'success' | 'error' | 'warning' | 'info';

/** A toast as a page asks for it. */
export interface ToastRequest {
  message: string;
  variant?: ToastVariant;
  /** Milliseconds; 0 keeps the toast until it is dismissed. */
  duration?: number;
  /** A toast with the key of a shown one takes its place. */
  key?: string | null;
}

/** A toast of the tabbed window; its action runs in the main process. */
export interface OverlayToast extends ToastRequest {
  action?: { label: string; run: () => void | Promise<void> } | null;
}

/** A toast as the overlay page draws it. */
export interface ToastRow {
  id: number;
  message: string;
  variant: ToastVariant;
  actionLabel: string | null;
}

/** A tab as the strip's page holds it. */
export interface StripTab extends TabToSave {
  isLoading: boolean;
  pinned: boolean;
  customTitle: string | null;
  /** The last address worth reopening; null for a typed tab. */
  lastGoodUrl: string | null;
}

/** A closed tab that can be reopened. */
export interface ClosedTabEntry {
  url: string;
  title: string;
  accountUuid: string | null;
  pinned: boolean;
  type: TabType | null;
  projectColor: string | null;
  customTitle: string | null;
  isHomeTab: false;
}

/** One row of the tab menu or the options menu. */
export interface TabMenuItem {
  /** The command sent back when it is chosen. */
  id: string;
  label: string;
  icon?: string;
  separatorBefore?: boolean;
  disabled?: boolean;
  shortcut?: string;
  kind?: 'zoom';
  zoomPercent?: number;
}

export type PaletteGroup =
  'Timer' | 'Tools' | 'Tabs' | 'Switch to tab' | 'View' | 'Accounts' | 'App';

/** The page draws them (`command-icons.ts`). */
export type PaletteIcon =
  | 'account'
  | 'close-tab'
  | 'copy-link'
  | 'find'
  | 'help'
  | 'log-time'
  | 'manage-accounts'
  | 'new-tab'
  | 'notepad'
  | 'pause'
  | 'pin'
  | 'print'
  | 'quick-add-task'
  | 'quick-log-time'
  | 'quit'
  | 'reload'
  | 'report-problem'
  | 'resume'
  | 'send-feedback'
  | 'settings'
  | 'start-timer'
  | 'tab'
  | 'time-assistant'
  | 'time-summary'
  | 'timer'
  | 'updates'
  | 'zoom'
  | 'zoom-in'
  | 'zoom-out';

/** One row of the command palette. */
export interface PaletteItem {
  id: string;
  command: string;
  /** A tab id, a zoom percent, an account id or minutes of pause. */
  arg?: string;
  label: string;
  group: PaletteGroup;
  icon?: PaletteIcon;
  keywords?: string;
  shortcut?: string;
  detail?: string;
  disabled?: boolean;
  reason?: string;
  /** The typed text, on the row that logs time from it. */
  text?: string;
}

/** One card of the downloads bubble. */
export interface DownloadRow {
  id: number;
  name: string;
  phase: 'downloading' | 'completed' | 'failed';
  received: number;
  /** 0 when unknown. */
  total: number;
  /** When the current speed measurement began, and the bytes received by then. */
  rateSince: number;
  rateBytes: number;
  canOpen: boolean;
  canRetry: boolean;
}
