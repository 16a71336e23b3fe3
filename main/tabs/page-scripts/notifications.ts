import { bringToFront } from '@main/shared/windows/stand';
import { executeInAllFrames } from '../page-frames';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import { readGateReport } from './gate-reports';
import { showPinNotification } from './kept-tab-notifications';
import { buildNotificationGate, NOTIFY_SENTINEL, type GateFlags } from './notification-gate';
import { pageNotificationIcon } from './notification-icons';
import { APART_FROM_PAGE } from './page-script';
import { onSiteReport } from './site-reports';

export interface TabNotifications {
  /** Runs the gate in a new tab's pages as they load, and hears what it reports. */
  watch(tabId: string, tab: TabView): void;
  /** Which tab notifies depends on the tab in front: tells the pages for which that has changed. */
  applyNotificationGates(): void;
  /** For a page that stays without its tab. */
  silence(tab: TabView): void;
  /**
   * The tab that notifies for the current account while none of its own is in front, but one of
   * another account, an outside page or the Time Assistant. It is never unloaded.
   */
  tabSpeakingForCurrentAccount(): string | null;
}

export function createTabNotifications(parts: TabWindowParts): TabNotifications {
  const { state } = parts;
  /** What the gate in each tab's page was last told. */
  const told = new WeakMap<TabView, string>();

  const isOfOtherAccount = ({ type, accountUuid }: TabView): boolean =>
    type === null && accountUuid !== null && accountUuid !== state.accountUuid;
  const isOfCurrentAccount = ({ type, accountUuid }: TabView): boolean =>
    type === null && accountUuid === state.accountUuid;

  /** A kept tab of another account, unless another tab of that account is in front. */
  function notifiesThroughApp(tab: TabView): boolean {
    const { activeView } = parts;
    if (state.pinnedTabIds.size === 0 || !isOfOtherAccount(tab)) return false;
    return !activeView || activeView === tab || activeView.accountUuid !== tab.accountUuid;
  }

  function tabSpeakingForCurrentAccount(): string | null {
    const { activeView } = parts;
    if (!activeView || isOfCurrentAccount(activeView)) return null;
    const lastActiveAt = (tabId: string): number => state.tabLastActiveAt.get(tabId) ?? 0;
    const [speaking] = parts
      .liveViews()
      .filter(([, tab]) => isOfCurrentAccount(tab))
      .sort(([one], [other]) => lastActiveAt(other) - lastActiveAt(one));
    return speaking?.[0] ?? null;
  }

  function flagsOf(
    tabId: string,
    tab: TabView,
    speakingTabId = tabSpeakingForCurrentAccount(),
  ): GateFlags {
    return {
      isActiveTab: tabId === state.activeTabId,
      notifyThroughApp: notifiesThroughApp(tab),
      speaksForAccount: tabId === speakingTabId,
    };
  }

  /** A new document knows nothing yet. */
  function startGate(tabId: string, tab: TabView): void {
    const flags = flagsOf(tabId, tab);
    told.set(tab, JSON.stringify(flags));
    const gate = buildNotificationGate({ ...flags, appIcon: pageNotificationIcon() });
    tab.page.mainFrame.executeJavaScript(gate).catch(() => undefined);
  }

  function tell(tab: TabView, flags: GateFlags): void {
    if (told.get(tab) === JSON.stringify(flags)) return;
    told.set(tab, JSON.stringify(flags));
    void executeInAllFrames(tab.page, buildNotificationGate(flags));
  }

  function showTab(tabId: string): void {
    if (parts.window) bringToFront(parts.window);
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
      page.on('dom-ready', () => startGate(tabId, tab));
      page.on('did-frame-finish-load', (_event, isMainFrame) => {
        if (isMainFrame) startGate(tabId, tab);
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
        if (!relay || !notifiesThroughApp(tab)) return;
        const onClick = (): void => showTab(tabId);
        showPinNotification(parts, tab, { relay, onClick }).catch((error: unknown) => {
          const message = 'Could not show a notification from a kept tab';
          parts.log('WARN', message, { tabId, error: String(error) });
        });
      });
    },

    applyNotificationGates() {
      const speakingTabId = tabSpeakingForCurrentAccount();
      for (const [tabId, tab] of parts.liveViews()) {
        tell(tab, flagsOf(tabId, tab, speakingTabId));
      }
    },
    silence: (tab) =>
      tell(tab, { isActiveTab: false, notifyThroughApp: false, speaksForAccount: false }),
  };
}
