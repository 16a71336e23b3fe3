import { BUILD_CONFIG } from '@common/build-config';
import { parseAddress } from '@common/sign-in/address';
import { isLumivaneAuthRelayHost, isLumivaneHost } from '@common/sign-in/hosts';
import { loggableUrl } from '@main/shared/logger';
import type { WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import { isUrlFromSameDomain } from '../same-site';
import { addressOf, type TabView } from '../state';

const LIFETIME_MS = 10 * 60_000;

/**
 * A tab in Connect mode belongs to an outside integration's sign-in until that comes back. Off its
 * own site it then shows a Connect page.
 */
export interface ConnectMode {
  isConnectInTab(tab: TabView): boolean;
  /** Whether the address is a Connect page for the tab now. */
  isAtConnectPage(tab: TabView, url: string): boolean;
  isOnConnectPage(tab: TabView): boolean;
  /**
   * The title for a page of an integration; null for any other page of the tab. It names the host as
   * long as the tab is there, however long that takes: anybody can make a page look like the site's.
   */
  connectTabTitle(tab: TabView, url: string): string | null;
  /** What is saved of the tab: on a Connect page, what it showed before. */
  keptUrlOf(tab: TabView): string;
  keptTitleOf(tab: TabView): string;
  /** The page is a tab's in Connect mode, or that of a Connect window. */
  isInConnect(page?: WebContents | null): boolean;

  startConnectInTab(tab: TabView, url: string, options: { redirected: boolean }): void;
  /** Ends the mode of a tab that shows its own site, as the sign-in never began. */
  endStaleConnectInTab(tab: TabView): void;
  /** The tab has gone to another page: the mode may be over. */
  noteArrival(tab: TabView, url: string): void;
}

export function createConnectMode(parts: TabWindowParts): ConnectMode {
  const { state } = parts;

  function endConnectInTab(tab: TabView, reason: string): void {
    if (!tab.connectInTab) return;
    tab.connectInTab = null;
    parts.log('INFO', `integration auth in the tab ${reason}`);
  }

  function isConnectInTab(tab: TabView): boolean {
    if (!tab.connectInTab) return false;
    if (Date.now() - tab.connectInTab.startedAt <= LIFETIME_MS) return true;
    endConnectInTab(tab, 'timed out');
    tab.outstaysConnect = true;
    return false;
  }

  const isOffSite = (tab: TabView, url: string): boolean =>
    !isUrlFromSameDomain(url, parts.links.navigationBaseOf(tab));

  const isAtConnectPage = (tab: TabView, url: string): boolean =>
    isConnectInTab(tab) && isOffSite(tab, url);
  const isOnConnectPage = (tab: TabView): boolean => isAtConnectPage(tab, tab.page.getURL());

  /** What the tab showed before, while it is on a Connect page. */
  const keptOf = (tab: TabView) => (isOnConnectPage(tab) ? tab.connectInTab : null);

  return {
    isConnectInTab,
    isAtConnectPage,
    isOnConnectPage,
    connectTabTitle(tab, url) {
      const isThere = isConnectInTab(tab) || tab.outstaysConnect;
      return isThere && isOffSite(tab, url) ? connectTitle(url) : null;
    },
    keptUrlOf: (tab) => keptOf(tab)?.fromUrl ?? addressOf(tab),
    keptTitleOf: (tab) => keptOf(tab)?.fromTitle ?? tab.title,

    isInConnect(page) {
      if (!page) return false;
      if (state.connectWindowContents.has(page)) return true;
      const owner = parts.liveViews().find(([, tab]) => tab.page === page)?.[1];
      return owner !== undefined && isConnectInTab(owner);
    },

    startConnectInTab(tab, url, { redirected }) {
      const { page } = tab;
      tab.connectInTab = {
        startedAt: Date.now(),
        fromUrl: page.getURL(),
        fromTitle: tab.title,
      };
      const data = { url: loggableUrl(url), redirected };
      parts.log('INFO', 'integration auth kept in the tab (same window)', data);
    },

    endStaleConnectInTab(tab) {
      if (isConnectInTab(tab) && !isOnConnectPage(tab)) endConnectInTab(tab, 'never left the site');
    },

    noteArrival(tab, url) {
      const isBack = !isOffSite(tab, url);
      if (isConnectInTab(tab)) {
        if (isBack) endConnectInTab(tab, 'returned to the site');
        else if (isOwnPage(url)) endConnectInTab(tab, 'ended on another Lumivane page');
      }
      if (isBack || isOwnPage(url)) tab.outstaysConnect = false;
    },
  };
}

export function connectTitle(url: string): string {
  return `Connect — ${parseAddress(url)?.host || '(blank page)'}`;
}

/** A page of the service, as against those that only pass a sign-in on. */
function isOwnPage(url: string): boolean {
  const host = parseAddress(url)?.hostname ?? '';
  const { serviceDomainEU } = BUILD_CONFIG;
  const isOwn =
    isLumivaneHost(host) || host === serviceDomainEU || host.endsWith(`.${serviceDomainEU}`);
  return isOwn && !isLumivaneAuthRelayHost(host);
}
