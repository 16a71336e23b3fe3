import { parseAddress } from '@common/sign-in/address';
import { isLoginUrl } from '@common/sign-in/addresses';
import { applyTo, follow } from '@main/accounts/user-agent';
import { loggableUrl } from '@main/shared/logger';
import { mayStepOut } from '@main/shared/page-steps';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';
import {
  destinationOfNavigation,
  destinationOfRedirect,
  isBlank,
  type Navigation,
  type NavigationDestination,
} from './link-rules';

/** Decides where a tab's page may go by itself, and takes everything else where it belongs. */
export function governNavigation(tab: TabView, parts: TabWindowParts): void {
  const { links, connectMode } = parts;
  const { page, type } = tab;

  const navigationTo = (url: string, from: string): Navigation => ({
    url,
    from,
    site: links.navigationBaseOf(tab),
    type,
    isConnecting: connectMode.isConnectInTab(tab),
  });

  /** Answers whether the tab goes there. */
  function follows(
    { url, site, isConnecting }: Navigation,
    destination: NavigationDestination,
    redirected: boolean,
  ): boolean {
    switch (destination) {
      case 'here':
        return true;
      case 'connect':
        connectMode.startConnectInTab(tab, url, { redirected });
        return true;
      case 'new-tab':
        if (!mayStepOut(page)) return false;
        links.stepOut(page, () => parts.sendToRenderer('tab-new-window', { url }));
        return false;
      case 'outside':
        if (!mayStepOut(page)) return false;
        if (isConnecting) {
          const message = 'integration auth in the tab: link outside the connect sent out';
          parts.log('INFO', message, { url: loggableUrl(url) });
        }
        links.stepOut(page, () => links.openExternalUrl(url, site));
        return false;
    }
  }

  // It comes before the page is asked whether it may go, and changes the agent for the target.
  follow(page);
  page.on('did-start-navigation', ({ url, isMainFrame, isSameDocument }) => {
    if (!isMainFrame || isSameDocument) return;
    if (!connectMode.isAtConnectPage(tab, url)) connectMode.endStaleConnectInTab(tab);
    tab.redirectChainLast = url;
  });

  page.on('will-navigate', (event) => {
    const { url } = event;
    const stays = links.takeOwnLink(tab, url);
    connectMode.endStaleConnectInTab(tab);
    const navigation = navigationTo(url, page.getURL());
    if (!stays && follows(navigation, destinationOfNavigation(navigation), false)) {
      if (tab.type === null && isLoginUrl(url, tab.accountRootUrl)) reloadWhenSignedIn(tab, parts);
      return;
    }
    event.preventDefault();
    tab.redirectChainLast = page.getURL();
    // Earlier it would load the page anew.
    page.once('did-stop-loading', () => applyTo(page, page.getURL()));
  });

  page.on('will-redirect', (event) => {
    const { url, isMainFrame } = event;
    if (isBlank(page.getURL())) return;
    const from = tab.redirectChainLast ?? page.getURL();
    const redirect = { ...navigationTo(url, from), isMainFrame };
    if (!redirect.isConnecting || isMainFrame) tab.redirectChainLast = url;
    if (!follows(redirect, destinationOfRedirect(redirect), true)) event.preventDefault();
  });
}

/** The page may have to sign in again: the account's other tabs wait for that, too. */
export function reloadWhenSignedIn(tab: TabView, { reauthentication }: TabWindowParts): void {
  const host = parseAddress(tab.accountRootUrl)?.hostname;
  if (tab.accountUuid && host) reauthentication.armReauthReload(tab.accountUuid, host);
}
