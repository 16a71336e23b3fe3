/**
 * What the shell needs of the app's other parts. The classes live in their own rooms; the shell
 * creates them and everybody else reaches them through the contexts.
 */
import type { AccountChange, AccountRecord } from '@common/accounts/records';
import type { ArgsOf } from '@common/bridge/by-channel';
import type { ReturnedTab } from '@common/bridge/tab-strip';
import type { EventChannel, WireEvents } from '@common/bridge/wire';
import type { SettingsRecord, BadgeSource, ExternalLinkTarget } from '@common/settings/records';
import type { PowerProfile } from '@common/shell/records';
import type { OverlayToast, TabState, TabToSave } from '@common/tabs/records';
import type { TimeAssistantStatus } from '@common/time-assistant/records';
import type { TimerStartRequest, TimerStartResult } from '@common/timers/records';
import type { TabWindowParts } from '@main/tabs/parts';
import type { BrowserWindow, WebContents } from 'electron';

/** The account that the tabbed window opens on; empty for the first-run screen. */
export type InitialAccount =
  | { url: string; accountUuid: string; accountName: string; brandingColor: string | null }
  | Record<string, never>;

export interface BadgeDetail {
  source: BadgeSource;
}

/** A window that its manager opens again after it was closed. */
interface ManagedWindow {
  readonly window: BrowserWindow | null;
  isValid(): boolean;
  show(): void;
}

/** The account that the tabbed window shows. */
export type ShownAccount = Pick<AccountChange, 'accountUuid' | 'accountName' | 'url'>;

export interface TabWindowService extends ManagedWindow {
  /** What the messages of the strip and of the overlays reach. */
  readonly parts: TabWindowParts;
  create(account: InitialAccount): Promise<void>;
  focus(): void;
  /** The strip's page has loaded, perhaps anew. */
  handleTabWindowReady(): Promise<void>;
  updateThemeBackground(color: string): void;
  rebuildMenu(): Promise<void>;
  /** Tells the user once that the app keeps running without its window. */
  noteStillRunning(): void;
  /** Answers the toast's id; null when it can't be shown. */
  showToast(toast: OverlayToast): number | null;
  hideToast(key: string): void;

  readonly accountUuid: string | null;
  /** Grows with each change of account. */
  readonly accountEpoch: number;
  /** The first step of a change of account; the tabs follow. */
  setAccount(account: ShownAccount | null): void;
  accountIdChanged(from: string, to: string): void;
  closeTabsOfDeletedAccount(accountUuid: string): void;
  destroyAllBrowserViews(options?: { spare?: (tabId: string) => boolean }): void;
  closeSparedTabsExcept(tabIds: ReadonlySet<string>): void;
  isTabPinned(tabId: string): boolean;
  accountsWithTabs(): string[];
  loadAccountTabsAfterSignIn(accountUuid: string, installationUrl: string): number;

  saveTabStateFromBrowserViews(): void;
  hasTimeAssistantTab(): boolean;
  sendToTimeAssistantTabs<Channel extends EventChannel>(
    channel: Channel,
    payload?: ArgsOf<WireEvents, Channel>[0],
    options?: { exclude?: WebContents },
  ): void;
  reloadAllTabsIgnoringCache(): number;
  isInConnect(page?: WebContents): boolean;
  /** Pages of tabs, to tell them from an account's other embedded pages. */
  isTabPage(page: WebContents): boolean;
  /** Whether the address lies on the site of an account that has a tab. */
  isSiteOfTab(address: string): boolean;

  setAskWhereToSaveDownloads(ask: boolean): void;
  setExternalLinkTarget(target: ExternalLinkTarget): void;
  setEnableDevTools(enabled: boolean): void;
  setBadgeSource(source: BadgeSource): void;
  /** Called with each new number of unread items to show. */
  set onBadgeCountChanged(listener: (count: number, detail: BadgeDetail) => void);
}

export interface TabStateService {
  migrateToAccountIds(accounts: readonly AccountRecord[]): void;
  repairTabOwners(accounts: readonly AccountRecord[]): void;
  getAccountTabState(accountUuid: string): TabState | null;
  /** Written a little later. */
  saveAccountTabState(accountUuid: string, tabs: TabToSave[], activeTabId: string | null): void;
  returnTabToOwner(tab: ReturnedTab): void;
  forgetPinnedTab(tabId: string, ownerUuid: string): void;
  ensureAccountHome(accountUuid: string, home: { url: string; title: string }): void;
  clearAccountTabState(accountUuid: string): void;
  clearAllTabStates(): void;
  moveAccountEntry(from: string, to: string): void;
  accountIdChanged(from: string, to: string): void;
  flushSync(): void;
}

export interface TimerWindowService extends ManagedWindow {
  create(): Promise<void>;
  focus(): void;
  toggle(options?: { moveToActiveMonitor?: boolean; stealFocus?: boolean }): void;
}

export interface PowerProfileService {
  readonly profile: PowerProfile;
  readonly isOnBattery: boolean;
  on(event: 'profile-changed', listener: (profile: PowerProfile) => void): unknown;
}

export interface TimeAssistantServiceFace {
  readonly config: { retentionDays: number };
  readonly isRunning: boolean;
  readonly isPaused: boolean;
  accountUuid: string | null;
  onStatusChange(listener: (status: TimeAssistantStatus) => void): void;
  getStatus(): TimeAssistantStatus;
  updateSettings(settings: SettingsRecord): void;
  setAccountUuid(accountUuid: string | null): void;
  start(): Promise<void>;
  stop(): Promise<void>;
  pause(options: { minutes?: number }): void;
  resume(): void;
  loadAppInfoCache(): Promise<void>;
  cleanupOldData(): Promise<void>;
}

export interface PipelineThresholds {
  minSessionDurationMs?: number;
  softIdleThresholdMs?: number;
}

export interface TimeTrackingPipelineFace {
  setGuessOptions(options: { ownAppIds: string[] }): void;
  updateConfig(thresholds: PipelineThresholds): void;
  clearCache(): void;
}

export interface DocumentEditorServiceFace {
  readonly entries: ReadonlyMap<string, { status: string }>;
  readonly settings: { notifications: boolean };
  start(options: { accounts: AccountRecord[]; settings: SettingsRecord | null }): Promise<void>;
  stop(): Promise<void>;
  quitSummary(): { notUploaded: { name: string; reason: string }[]; openInApp: { name: string }[] };
  hasWaitingUploads(): boolean;
  openLink(url: string, context: { origin?: string }): Promise<void>;
  upload(id: string): Promise<unknown>;
  recheckAll(): void;
  setAccounts(accounts: AccountRecord[]): void;
  updateSettings(settings: SettingsRecord): void;
  notifyStateChanged(): void;
}

export interface DocumentEditorWindowService extends ManagedWindow {
  create(options?: { show?: boolean }): Promise<void>;
  send<Channel extends EventChannel>(
    channel: Channel,
    ...payload: ArgsOf<WireEvents, Channel>
  ): void;
}

/** The panel that shows uploads while the user is in another app. */
export interface UploadToastService {
  destroy(): void;
  screenUnlocked(): void;
  /** Ends the panel when no other window of the app is left. */
  closeIfAlone(): void;
}

/** Hands a tab's wish to start a timer to the Timer window. */
export interface TimerStartBroker {
  request(request: TimerStartRequest): Promise<boolean>;
  take(): TimerStartRequest | null;
  report(result: TimerStartResult): void;
}

export interface TimeSummaryRequest {
  request(): Promise<void>;
  take(): boolean;
}
