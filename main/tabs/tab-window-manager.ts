import type { AccountChange } from '@common/accounts/records';
import type { ArgsOf } from '@common/bridge/by-channel';
import type { EventChannel, WireEvents } from '@common/bridge/wire';
import type { BadgeSource, ExternalLinkTarget } from '@common/settings/records';
import type { OverlayToast } from '@common/tabs/records';
import type { WindowManagerContext } from './context';
import type { BadgeDetail, InitialAccount } from './records';
import type { BrowserWindow, WebContents } from 'electron';
import { TabWindowParts } from './parts';
import { mayLeavePages } from './pages/quit-question';
import { isUrlFromSameDomain } from './same-site';
import type { RestoredTabs } from './saved/live-tabs';
import type { ChosenAccount } from './window/account-choice';
import { handleTabWindowReady } from './window/handshake';
import { noteStillRunning } from './window/still-running';
import { openWindow } from './window/tab-window';
import { updateThemeBackground } from './window/theme';

/** The tabbed window as the rest of the app sees it; all it does is done by its parts. */
export class TabWindowManager {
  readonly parts: TabWindowParts;

  constructor(context: WindowManagerContext) {
    const parts = new TabWindowParts(context);
    this.parts = parts;
    context.powerProfileManager.on('profile-changed', ({ name }) => {
      parts.log('INFO', 'Power profile changed', { profileName: name });
      parts.visibility.updateBackgroundThrottling();
    });
  }

  get window(): BrowserWindow | null {
    return this.parts.window;
  }

  create(account: InitialAccount): Promise<void> {
    return openWindow(this.parts, account);
  }

  /** Null without a window. */
  countTabs(): { open: number; loaded: number } | null {
    if (!this.window) return null;
    const views = [...this.parts.state.browserViews.values()];
    return { open: views.length, loaded: views.filter(({ evicted }) => !evicted).length };
  }

  isValid(): boolean {
    return this.window !== null;
  }

  show(): void {
    this.window?.show();
    this.window?.focus();
  }

  focus(): void {
    this.window?.focus();
  }

  handleTabWindowReady(): Promise<void> {
    return handleTabWindowReady(this.parts);
  }

  updateThemeBackground(color: string): void {
    updateThemeBackground(this.parts, color);
  }

  rebuildMenu(): Promise<void> {
    return this.parts.applicationMenu.rebuildMenu();
  }

  noteStillRunning(): void {
    noteStillRunning();
  }

  showToast(toast: OverlayToast): number | null {
    return this.isValid() ? this.parts.toasts.show(toast) : null;
  }

  hideToast(key: string): void {
    this.parts.toasts.hide(key);
  }

  get accountUuid(): string | null {
    return this.parts.state.accountUuid;
  }

  get accountEpoch(): number {
    return this.parts.state.accountEpoch;
  }

  setAccount(account: AccountChange | null): void {
    const { state, unreadBadge } = this.parts;
    const previous = state.accountUuid;
    state.accountUuid = account?.accountUuid ?? null;
    state.accountName = account?.accountName ?? null;
    state.initialUrl = account?.url ?? null;
    state.initialBrandingColor = account?.brandingColor ?? null;
    unreadBadge.badgeAccountChanged(previous, state.accountUuid);
  }

  /** Before a quit. */
  mayLeavePages(pressedAt: number): Promise<boolean> {
    return mayLeavePages(this.parts, pressedAt);
  }

  switchAccount(account: ChosenAccount): void {
    this.parts.accountChoice.switchAccount(account);
  }

  accountIdChanged(from: string, to: string): void {
    this.parts.accountChanges.accountIdChanged(from, to);
  }

  closeTabsOfDeletedAccount(accountUuid: string): void {
    this.parts.accountChanges.closeTabsOfDeletedAccount(accountUuid);
  }

  destroyAllBrowserViews(options?: { spare?: (tabId: string) => boolean }): void {
    // The window has been the next account's for a while: what the strip saved since was refused.
    this.parts.liveTabs.saveTabStateFromBrowserViews();
    this.parts.accountChanges.destroyAllBrowserViews(options);
    this.parts.title.updateWindowTitle();
  }

  /** What the current account's strip starts from; null when the account has no saved tabs. */
  restoredTabs(): RestoredTabs | null {
    return this.parts.liveTabs.restoredTabs();
  }

  closeSparedTabsExcept(tabIds: ReadonlySet<string>): void {
    this.parts.registry.closeSparedTabsExcept(tabIds);
  }

  isTabPinned(tabId: string): boolean {
    return this.parts.registry.isTabPinned(tabId);
  }

  accountsWithTabs(): string[] {
    return this.parts.registry.accountsWithTabs();
  }

  loadAccountTabsAfterSignIn(accountUuid: string, installationUrl: string): number {
    return this.parts.reauthentication.loadAccountTabsAfterSignIn(accountUuid, installationUrl);
  }

  saveTabStateFromBrowserViews(): void {
    this.parts.liveTabs.saveTabStateFromBrowserViews();
  }

  /** Or shows the one that is open, with what is new. */
  openTimeAssistantTab(): void {
    this.parts.firstTab.whenShown(() => {
      this.parts.sendToRenderer('open-time-assistant-tab');
      this.sendToTimeAssistantTabs('time-assistant-refresh');
    });
  }

  hasTimeAssistantTab(): boolean {
    return this.parts.registry.hasTimeAssistantTab();
  }

  sendToTimeAssistantTabs<Channel extends EventChannel>(
    channel: Channel,
    payload?: ArgsOf<WireEvents, Channel>[0],
    options?: { exclude?: WebContents },
  ): void {
    this.parts.registry.sendToTimeAssistantTabs(channel, payload, options);
  }

  reloadAllTabsIgnoringCache(): number {
    return this.parts.registry.reloadAllTabsIgnoringCache();
  }

  isInConnect(page?: WebContents): boolean {
    return this.parts.connectMode.isInConnect(page);
  }

  isTabPage(page: WebContents): boolean {
    return this.parts.registry.tabIdForContents(page) !== null;
  }

  isSiteOfTab(address: string): boolean {
    const tabs = this.parts.liveViews();
    return tabs.some(([, tab]) => isUrlFromSameDomain(address, tab.accountRootUrl));
  }

  setAskWhereToSaveDownloads(ask: boolean): void {
    this.parts.state.askWhereToSaveDownloads = ask;
  }

  setExternalLinkTarget(target: ExternalLinkTarget): void {
    this.parts.state.externalLinkTarget = target === 'tab' ? 'tab' : 'browser';
  }

  setEnableDevTools(enabled: boolean): void {
    this.parts.state.enableDevTools = enabled;
  }

  setBadgeSource(source: BadgeSource): void {
    this.parts.unreadBadge.setBadgeSource(source);
  }

  set onBadgeCountChanged(listener: (count: number, detail: BadgeDetail) => void) {
    this.parts.unreadBadge.onBadgeCountChanged = listener;
  }
}
