import type { BadgeSource, ExternalLinkTarget } from '@common/settings/records';
import type { UnreadCounts } from '@common/tabs/badge-counts';
import type { TabType } from '@common/tabs/records';
import type { BrowserWindow, WebContents, WebContentsView } from 'electron';

/*
 * What the tabbed window knows: one record that all its parts share (`parts.ts`).
 *
 * Everybody may read everything. A field is written only by the folder named above its group, or by
 * the one named beside it; whoever else wants it changed calls that folder's operation. The window's
 * end (`window/closing.ts`) clears what belongs to one window.
 */

/** A tab whose page exists. */
export interface TabView {
  readonly evicted: false;
  readonly view: WebContentsView;
  /** The view forgets its page once that is destroyed. */
  readonly page: WebContents;
  /** Null for a page of an account's site. */
  readonly type: TabType | null;
  /** Where the site of the tab's account lies; null when nobody knows, and for typed tabs. */
  readonly accountRootUrl: string | null;
  /** What it was created with. A page has no address of its own before it has reached one. */
  readonly firstUrl: string;

  // pages/
  /** From the start of a load until it stops. */
  navigating: boolean;
  /** Of the last page that could be loaded: the browser names its error pages after their hosts. */
  title: string;
  /** The last hop of the main frame's current redirect chain. */
  redirectChainLast: string | null;
  /** The sign-in of an outside integration that took this tab over. */
  connectInTab: ConnectInTab | null;
  /** That took too long, and the tab has not come back since. */
  outstaysConnect: boolean;

  // lifecycle/
  /** Its page uses the session of the id that the account had when the tab was created. */
  accountUuid: string | null;
  /** Kept through the last change of account, until the new strip asks for it. */
  spared: boolean;
  inactive: boolean;
  /** Moved aside for the strip's error card. */
  overlayHidden: boolean;
  /** Being loaded again; shown when its page has loaded. */
  resurrecting: boolean;
  /** Covered by the strip until it has painted. */
  maskInFlight: boolean;
  /** The style that keeps the page from animating before it is first shown. */
  suppressAnimationsKey: string | null;
}

/** A tab without a page: restored and never shown, or unloaded to save memory. */
export interface UnloadedTab {
  readonly evicted: true;
  readonly type: TabType | null;
  /** Restored and never shown. */
  readonly lazy: boolean;
  readonly evictedTitle: string;
  readonly evictedAt: number;

  // lifecycle/
  accountUuid: string | null;
  spared: boolean;
  /** What it loads when it is shown. Written by page-scripts/ too: a link pasted into the tab. */
  evictedUrl: string;
}

export interface ConnectInTab {
  startedAt: number;
  /** What the tab showed before: this is what is saved of it meanwhile. */
  fromUrl: string;
  fromTitle: string;
}

/** A tab that was asked for and has no page yet. Its identity says whether it is still wanted. */
export interface PendingTab {
  url: string;
  type: TabType | null;
  accountUuid: string | null;
  spared: boolean;
}

export interface TabCrashState {
  crashCount: number;
  lastCrashAt: number;
  retryAttempts: number;
  isUnresponsive: boolean;
  loadFailed: boolean;
}

export interface TabWindowState {
  // window/
  window: BrowserWindow | null;
  displayId: number | null;
  /** The display that it was maximised on. */
  maximizedDisplayId: number | null;
  /** Hidden since it was last shown. Cleared by lifecycle/ too, when a reopened tab is masked. */
  windowWasSuspended: boolean;
  windowThrottled: boolean;
  /** The strip's rename editor has the keyboard. */
  tabBarEditing: boolean;
  /** Kept in all accounts. lifecycle/ removes the ids of closed tabs. */
  pinnedTabIds: Set<string>;

  // window/, and the shell at a change of account (through `TabWindowManager`)
  accountUuid: string | null;
  accountName: string | null;
  /** The site of the current account: the address of its Home tab. */
  initialUrl: string | null;
  /** As known when the account was chosen; the stored account's wins over it. */
  initialBrandingColor: string | null;

  // lifecycle/
  browserViews: Map<string, TabView | UnloadedTab>;
  activeTabId: string | null;
  pendingTabCreations: Map<string, PendingTab>;
  homeTabIds: Set<string>;
  tabsAwaitingActivation: Set<string>;
  tabLastActiveAt: Map<string, number>;
  tabCrashState: Map<string, TabCrashState>;
  /** Grows with each change of account: what was asked for under an older one is dropped. */
  accountEpoch: number;
  /** One preparation an account, shared by all its tabs. */
  preparedAccountSessions: Map<string, Promise<unknown>>;
  /** Accounts whose tabs reload when they sign in again. */
  reauthArmedAccounts: Set<string>;
  lastStallRecoverAt: number;

  // pages/
  /** Windows in which an outside integration signs in. */
  connectWindowContents: Set<WebContents>;
  externalLinkTarget: ExternalLinkTarget;
  enableDevTools: boolean;
  /** For the next download only; overlays/ clears it when that begins. */
  forceSaveDialogForNextDownload: boolean;

  // page-scripts/
  /** lifecycle/ removes the ids of closed tabs. */
  tabProjectColor: Map<string, string | null>;
  badgeSource: BadgeSource;
  badgeCounts: UnreadCounts;
  badgeCountsByOtherAccount: Map<string, Partial<UnreadCounts>>;
  /** When a notification of a kept tab was last shown, by account, title and body. */
  pinNotificationsSeen: Map<string, number>;

  // overlays/
  askWhereToSaveDownloads: boolean;
}

export function createTabWindowState(): TabWindowState {
  return {
    window: null,
    displayId: null,
    maximizedDisplayId: null,
    windowWasSuspended: false,
    windowThrottled: false,
    tabBarEditing: false,
    pinnedTabIds: new Set(),

    accountUuid: null,
    accountName: null,
    initialUrl: null,
    initialBrandingColor: null,

    browserViews: new Map(),
    activeTabId: null,
    pendingTabCreations: new Map(),
    homeTabIds: new Set(),
    tabsAwaitingActivation: new Set(),
    tabLastActiveAt: new Map(),
    tabCrashState: new Map(),
    accountEpoch: 0,
    preparedAccountSessions: new Map(),
    reauthArmedAccounts: new Set(),
    lastStallRecoverAt: 0,

    connectWindowContents: new Set(),
    externalLinkTarget: 'browser',
    enableDevTools: false,
    forceSaveDialogForNextDownload: false,

    tabProjectColor: new Map(),
    badgeSource: 'inbox',
    badgeCounts: { inbox: 0, notifications: 0 },
    badgeCountsByOtherAccount: new Map(),
    pinNotificationsSeen: new Map(),

    askWhereToSaveDownloads: false,
  };
}

type TabIdentity = Pick<TabView, 'type' | 'accountUuid' | 'accountRootUrl' | 'firstUrl'>;

export function createTabView(view: WebContentsView, identity: TabIdentity): TabView {
  return {
    ...identity,
    evicted: false,
    view,
    page: view.webContents,
    navigating: false,
    title: '',
    redirectChainLast: null,
    connectInTab: null,
    outstaysConnect: false,
    spared: false,
    inactive: false,
    overlayHidden: false,
    resurrecting: false,
    maskInFlight: false,
    suppressAnimationsKey: null,
  };
}

/** Where the tab is, or is going for the first time. */
export const addressOf = ({ page, firstUrl }: TabView): string => page.getURL() || firstUrl;

type UnloadedTabFields = { url: string } & Partial<
  Pick<UnloadedTab, 'type' | 'accountUuid' | 'spared' | 'lazy'> & { title: string }
>;

/** Stands for a tab without a page. */
export function unloadedPlaceholder(fields: UnloadedTabFields): UnloadedTab {
  return {
    evicted: true,
    evictedUrl: fields.url,
    evictedTitle: fields.title ?? '',
    evictedAt: Date.now(),
    type: fields.type ?? null,
    accountUuid: fields.accountUuid ?? null,
    spared: fields.spared ?? false,
    lazy: fields.lazy ?? false,
  };
}
