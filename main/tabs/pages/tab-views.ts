import { isLumivaneHost } from '@common/sign-in/hosts';
import { parseAddress, parseWebAddress } from '@common/sign-in/address';
import type { TabType } from '@common/tabs/records';
import { remotePagePreferences } from '@main/accounts/remote-page';
import { SessionManager } from '@main/accounts/session-manager';
import { applyTo, governPopups } from '@main/accounts/user-agent';
import { loggableUrl } from '@main/shared/logger';
import { localPageAddress, localPagePreferences } from '@main/shared/windows/local-page';
import { session, WebContentsView, type WebPreferences } from 'electron';
import { armWindowKeys } from '../commands/window-keys';
import type { TabWindowParts } from '../parts';
import { createTabView, type TabView } from '../state';
import { attachContextMenu } from './context-menu';
import { mayOpenInTab } from './link-rules';
import { governNavigation, reloadWhenSignedIn } from './navigation';
import { reportPage } from './page-reports';
import { governWindowsOf } from './window-opening';

/** External tabs share it; nothing of it is kept. */
const EXTERNAL_PARTITION = 'external-links';
/** The history moves a moment after it was told to. */
const HISTORY_DELAY_MS = 100;
const MAX_LISTENERS = 30;

export interface TabViews {
  /**
   * Makes a tab's view and begins to load its page; null when the window went away meanwhile. The
   * caller keeps and places it.
   */
  createTabBrowserView(
    tabId: string,
    url: string,
    accountUuid: string | null,
    options: { type: TabType | null },
  ): Promise<TabView | null>;
  /** Tells the strip whether the tab can go back and forward. */
  sendNavigationState(tabId: string): void;
  goBack(tabId: string): void;
  goForward(tabId: string): void;
}

export function createTabViews(parts: TabWindowParts): TabViews {
  const { context, state } = parts;

  function preferencesOf(type: TabType | null, accountUuid: string | null): WebPreferences {
    // It would take the keyboard from a menu or the palette, whoever types there.
    const calm = { focusOnNavigation: false };
    if (type === 'external') {
      return { ...remotePagePreferences(session.fromPartition(EXTERNAL_PARTITION)), ...calm };
    }
    const accountSession = context.sessionManager.getAccountSession(accountUuid);
    return type === 'time-assistant'
      ? { ...localPagePreferences(), session: accountSession, ...calm }
      : { ...remotePagePreferences(accountSession), ...calm };
  }

  /** Null when nobody knows it. */
  async function rootUrlOfAccount(accountUuid: string): Promise<string | null> {
    if (accountUuid === state.accountUuid) return state.initialUrl;
    try {
      const record = await context.dataManager.getAccount({ uuid: accountUuid });
      return record?.account.installation.url || null;
    } catch (error) {
      const data = { accountUuid, error: String(error) };
      parts.log('WARN', "Could not find another account's address", data);
      return null;
    }
  }

  /** Without a session the tab shows a sign-in page, and loads again once somebody has signed in. */
  async function checkCookies(tabId: string, tab: TabView): Promise<void> {
    const { accountUuid } = tab;
    if (!accountUuid) return;
    try {
      const cookies = await context.sessionManager.getAccountCookies(accountUuid);
      const names = cookies.map(({ name }) => name);
      const isSignedIn = names.includes(SessionManager.AUTH_COOKIE);
      const lvAuth = isSignedIn ? 'PRESENT' : 'MISSING';
      parts.log('DEBUG', 'Cookies for tab', { tabId, lvAuth, totalCookies: names.length });
      if (isSignedIn) return;
      parts.log('DEBUG', 'Available cookies (lv-auth missing)', names.join(', '));
      reloadWhenSignedIn(tab, parts);
    } catch (error) {
      parts.log('ERROR', 'Error checking cookies', { error: String(error) });
    }
  }

  /** Everything that follows the new tab's page or keeps it in its bounds, before it loads. */
  function attachPage(tabId: string, tab: TabView): void {
    const { view, page, type, firstUrl } = tab;
    page.setMaxListeners(MAX_LISTENERS);
    parts.focus.follow(page);
    parts.findBar.armKeys(page);
    armWindowKeys(parts, page);
    if (type === null) parts.pasteLinks.armPage(page, () => tab.accountUuid);
    view.setBackgroundColor(context.getWindowBackgroundColor());
    parts.unreadBadge.watch(tab);
    parts.notifications.watch(tabId, tab);
    parts.resilience.watch(tabId, tab);
    if (type !== 'external') {
      applyTo(page, firstUrl);
      governPopups(page);
    }
    parts.downloads.watchDownloads(page.session);
    governWindowsOf(page, tab, parts);
    governNavigation(tab, parts);
    parts.unsavedInput.watch(tab);
    reportPage(tabId, tab, parts);
    attachContextMenu(parts, tabId, tab);
  }

  /** A page or a saved list chose it, and what the app loads by itself passes the browser's bans. */
  function firstAddress(
    url: string,
    { type, accountRootUrl }: Pick<TabView, 'type' | 'accountRootUrl'>,
  ): string {
    if (type === 'time-assistant') return localPageAddress('time-assistant-window');
    if (mayOpenInTab(url)) return url;
    parts.log('WARN', 'A tab may not open this address', { url: loggableUrl(url) });
    // What is stored of an account can hold any address, too.
    return parseWebAddress(accountRootUrl)?.href ?? 'about:blank';
  }

  function sendNavigationState(tabId: string): void {
    const history = parts.getLiveView(tabId)?.page.navigationHistory;
    if (!history) return;
    const [canGoBack, canGoForward] = [history.canGoBack(), history.canGoForward()];
    parts.sendToRenderer('navigation-state-updated', { tabId, canGoBack, canGoForward });
  }

  /** Back or forward, as far as the history goes. */
  function step(tabId: string, direction: -1 | 1): void {
    const tab = parts.getLiveView(tabId);
    const history = tab?.page.navigationHistory;
    if (!tab || !history?.canGoToOffset(direction)) return;
    parts.unsavedInput.leave(tab, () => history.goToOffset(direction));
    setTimeout(() => sendNavigationState(tabId), HISTORY_DELAY_MS);
  }

  return {
    async createTabBrowserView(tabId, url, accountUuid, { type }) {
      const isSiteTab = type === null && accountUuid !== null;
      const accountRootUrl = isSiteTab ? await rootUrlOfAccount(accountUuid) : null;
      if (parts.isTearingDown()) return null;

      const view = new WebContentsView({ webPreferences: preferencesOf(type, accountUuid) });
      const firstUrl = firstAddress(url, { type, accountRootUrl });
      const tab = createTabView(view, { type, accountUuid, accountRootUrl, firstUrl });
      const { page } = tab;
      attachPage(tabId, tab);
      const host = parseAddress(firstUrl)?.hostname ?? '';
      if (isSiteTab && isLumivaneHost(host)) await checkCookies(tabId, tab);
      if (parts.isTearingDown()) {
        page.close();
        return null;
      }
      parts.log('DEBUG', 'Loading URL for tab', { tabId, url: loggableUrl(firstUrl) });
      // Whoever follows the page hears of a failure.
      page.loadURL(firstUrl).catch(() => undefined);
      return tab;
    },
    sendNavigationState,
    goBack: (tabId) => step(tabId, -1),
    goForward: (tabId) => step(tabId, 1),
  };
}
