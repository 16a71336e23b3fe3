import { executeInAllFrames } from '../page-frames';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { readGateReport } from './gate-reports';
import { showPinNotification } from './kept-tab-notifications';
import { buildNotificationGate, NOTIFY_SENTINEL, type GateFlags } from './notification-gate';
import { pageNotificationIcon } from './notification-icons';
import { APART_FROM_PAGE } from './page-script';
import { onSiteReport } from './site-reports';

interface GateOptions {
  /** Whether the tab is the active one; a switch says so before it is over. */
  active?: boolean;
  /** The tab in front, or about to be. */
  activeView?: TabView | null;
}

export interface TabNotifications {
  /** Runs the gate in a new tab's pages as they load, and hears what it reports. */
  watch(tabId: string, tab: TabView): void;
  /** Tells the gate in a tab's page whether it may notify now. */
  applyNotificationGate(tabId: string, tab: TabView, options?: GateOptions): void;
  /**
   * The tab that notifies for the current account while a kept tab of another account is in front;
   * it is never unloaded.
   */
  tabSpeakingForCurrentAccount(activeView?: TabView | null): string | null;
}

export function createTabNotifications(parts: TabWindowParts): TabNotifications {
  const { state } = parts;
  /** The gate as each tab's page last got it. */
  const applied = new WeakMap<TabView, string>();

  const isOfOtherAccount = ({ type, accountUuid }: TabView): boolean =>
    type === null && accountUuid !== null && accountUuid !== state.accountUuid;

  /** A kept tab of another account, unless another tab of that account is in front. */
  function notifiesThroughApp(tab: TabView, activeView: TabView | null): boolean {
    if (state.pinnedTabIds.size === 0 || !isOfOtherAccount(tab)) return false;
    return !activeView || activeView === tab || activeView.accountUuid !== tab.accountUuid;
  }

  function tabSpeakingForCurrentAccount(activeView = parts.activeView): string | null {
    if (state.pinnedTabIds.size === 0 || !activeView || !isOfOtherAccount(activeView)) return null;
    const lastActiveAt = (tabId: string): number => state.tabLastActiveAt.get(tabId) ?? 0;
    const [speaking] = parts
      .liveViews()
      .filter(([, { type, accountUuid }]) => type === null && accountUuid === state.accountUuid)
      .sort(([one], [other]) => lastActiveAt(other) - lastActiveAt(one));
    return speaking?.[0] ?? null;
  }

  function flagsOf(
    tabId: string,
    tab: TabView,
    { active = tabId === state.activeTabId, activeView = parts.activeView }: GateOptions = {},
  ): GateFlags {
    return {
      isActiveTab: active,
      notifyThroughApp: notifiesThroughApp(tab, activeView),
      speaksForAccount: !active && tabSpeakingForCurrentAccount(activeView) === tabId,
    };
  }

  function applyIfChanged(tabId: string, tab: TabView, options?: GateOptions): void {
    const gate = buildNotificationGate(flagsOf(tabId, tab, options));
    if (applied.get(tab) === gate) return;
    applied.set(tab, gate);
    void executeInAllFrames(tab.page, gate);
  }

  /** A new document knows nothing yet. */
  function applyToMainFrame(tabId: string, tab: TabView): void {
    const flags = flagsOf(tabId, tab);
    applied.set(tab, buildNotificationGate(flags));
    const gate = buildNotificationGate({ ...flags, appIcon: pageNotificationIcon() });
    tab.page.mainFrame.executeJavaScript(gate).catch(() => undefined);
  }

  function showTab(tabId: string): void {
    const { window } = parts;
    if (window?.isMinimized()) window.restore();
    window?.show();
    window?.focus();
    if (state.browserViews.has(tabId)) parts.sendToRenderer('tab-activate-requested', { tabId });
  }

  /** The person's click reaches the page as one; a page that only says so hasn't got it. */
  async function showTabOfClick(tabId: string, { page }: TabView): Promise<void> {
    if (tabSpeakingForCurrentAccount() !== tabId) return;
    const code = 'navigator.userActivation.isActive';
    const isClicked = await page.executeJavaScriptInIsolatedWorld(APART_FROM_PAGE, [{ code }]);
    if (isClicked === true) showTab(tabId);
  }

  return {
    tabSpeakingForCurrentAccount,

    watch(tabId, tab) {
      const { page } = tab;
      page.on('dom-ready', () => applyToMainFrame(tabId, tab));
      page.on('did-frame-finish-load', (_event, isMainFrame) => {
        if (isMainFrame) applyToMainFrame(tabId, tab);
        else void executeInAllFrames(page, buildNotificationGate(flagsOf(tabId, tab)));
      });

      onSiteReport(tab, NOTIFY_SENTINEL, (line) => {
        const report = readGateReport(line);
        if (!report) return;
        if (report.clicked) {
          showTabOfClick(tabId, tab).catch(() => undefined);
          return;
        }
        const isActiveTab = tabId === state.activeTabId;
        const data = { tabId, wcId: page.id, isActiveTab, ...report.decision };
        parts.log('DEBUG', '[notification-gate]', data);
        const { relay } = report;
        if (!relay || !notifiesThroughApp(tab, parts.activeView)) return;
        const onClick = (): void => showTab(tabId);
        showPinNotification(parts, tab, { relay, onClick }).catch((error: unknown) => {
          const message = 'Could not show a notification from a kept tab';
          parts.log('WARN', message, { tabId, error: String(error) });
        });
      });
    },

    applyNotificationGate(tabId, tab, options) {
      applyIfChanged(tabId, tab, options);
      if (!options?.active) return;
      // Who speaks for an account depends on the tab in front.
      for (const [otherId, other] of parts.liveViews()) {
        if (other !== tab) applyIfChanged(otherId, other);
      }
    },
  };
}
