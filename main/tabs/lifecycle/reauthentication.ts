import { parseWebAddress } from '@common/sign-in/address';
import { isLoginUrl, isSingleUseSignInUrl } from '@common/sign-in/addresses';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

export interface TabReauthentication {
  /** Reloads the account's tabs as soon as it signs in at that host again. */
  armReauthReload(accountUuid: string, host: string): void;
  /** Ends that watch when the account has no site tab left. */
  releaseReauthWatchIfUnused(accountUuid: string | null): void;
  /** Ends it for an account that has gone, or goes by another id. */
  releaseReauthWatch(accountUuid: string): void;
  /** Sends the account's tabs that show a sign-in page to its site. Answers how many. */
  loadAccountTabsAfterSignIn(accountUuid: string, installationUrl: string): number;
}

export function createTabReauthentication(parts: TabWindowParts): TabReauthentication {
  const { state, context } = parts;

  const siteTabsOf = (accountUuid: string): [string, TabView][] =>
    parts.liveViews().filter(([, tab]) => tab.type === null && tab.accountUuid === accountUuid);

  function reloadTabsOf(accountUuid: string): void {
    state.reauthArmedAccounts.delete(accountUuid);
    if (!parts.window) return;
    parts.log('INFO', 'Re-authenticated — reloading tabs', { accountUuid });
    // The socket has stopped trying to get in with the session that had ended.
    if (accountUuid === state.accountUuid) parts.sendToRenderer('websocket-control', 'connect');
    for (const [tabId, tab] of siteTabsOf(accountUuid)) {
      if (parts.links.isTabMidSignIn(tab, tab.page.getURL())) {
        const message = 'Skipping reload — tab is mid sign-in and will redirect itself';
        parts.log('INFO', message, { tabId });
      } else {
        tab.page.reload();
      }
    }
  }

  function releaseReauthWatch(accountUuid: string): void {
    state.reauthArmedAccounts.delete(accountUuid);
    context.sessionManager.stopWatchingForReauthentication(accountUuid);
  }

  return {
    armReauthReload(accountUuid, host) {
      if (state.reauthArmedAccounts.has(accountUuid)) return;
      state.reauthArmedAccounts.add(accountUuid);
      const reload = (): void => reloadTabsOf(accountUuid);
      context.sessionManager.watchForReauthentication(accountUuid, reload, host);
    },

    releaseReauthWatch,

    releaseReauthWatchIfUnused(accountUuid) {
      if (!accountUuid || !state.reauthArmedAccounts.has(accountUuid)) return;
      const tabs = [...state.browserViews.values(), ...state.pendingTabCreations.values()];
      if (tabs.some((tab) => tab.type === null && tab.accountUuid === accountUuid)) return;
      releaseReauthWatch(accountUuid);
    },

    loadAccountTabsAfterSignIn(accountUuid, installationUrl) {
      if (!accountUuid || !parseWebAddress(installationUrl)) return 0;
      const waiting = siteTabsOf(accountUuid).filter(([, { page, accountRootUrl }]) => {
        const url = page.getURL();
        return isLoginUrl(url, accountRootUrl) && !isSingleUseSignInUrl(url, accountRootUrl);
      });
      // A load that fails is followed as any other of the tab.
      for (const [, { page }] of waiting) page.loadURL(installationUrl).catch(() => undefined);
      const data = { accountUuid, count: waiting.length };
      parts.log('INFO', 'Browser sign-in: login tabs sent back into the app', data);
      return waiting.length;
    },
  };
}
