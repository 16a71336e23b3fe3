import { parseWebAddress } from '@common/sign-in/address';
import { isAuthNavigation, isAuthSurfaceUrl, isLoginUrl } from '@common/sign-in/addresses';
import {
  isIntegrationAuthPopup,
  isIntegrationAuthStartUrl,
  isSameWindowConnectStart,
  isWithinConnect,
} from '@common/sign-in/integrations';
import { hasWindowFeatures } from '@common/sign-in/window-features';
import type { TabType } from '@common/tabs/records';
import { isUrlFromSameDomain } from '../same-site';

/*
 * Where the links of a tab's page lead. Each rule knows only addresses; what comes of its answer is
 * up to the caller.
 */

/** A link that a page follows. */
export interface Link {
  url: string;
  /** The page that it stands on; empty when that page has no address. */
  from: string;
  /** The site that the tab belongs to; null when nobody knows its address. */
  site: string | null;
}

export const isBlank = (url: string): boolean => url === '' || url === 'about:blank';

/** Whether the link goes on with a sign-in to the service, rather than to something else. */
function isSignInNavigation({ url, from, site }: Link): boolean {
  if (!isAuthNavigation(url, site)) return false;
  return isLoginUrl(url, site) || !from || isSignInPage(from, site);
}

/** Parameters say nothing of the site's own pages: people write the links to those. */
function isSignInPage(address: string, site: string | null): boolean {
  if (isAuthSurfaceUrl(address, site)) return true;
  return !isUrlFromSameDomain(address, site) && isAuthNavigation(address, site);
}

function shouldKeepInApp(link: Link): boolean {
  return isUrlFromSameDomain(link.url, link.site) || isSignInNavigation(link);
}

/** A page of the site that only tells somebody to come back later. */
function isIdlePage(url: string): boolean {
  return url.toLowerCase().includes('/idle/');
}

/** One that opens a window. */
export interface WindowLink extends Link {
  type: TabType | null;
  disposition: string;
  /** The window's size and looks, as the page's script names them. */
  features: string;
}

/**
 * blank-window: its first address will tell · sign-in-window, connect-window: a pop-up of that kind ·
 * new-tab: a page of the site · outside: leaves the app · nothing: is dropped
 */
export type WindowDestination =
  'blank-window' | 'sign-in-window' | 'connect-window' | 'new-tab' | 'outside' | 'nothing';

/** What becomes of a window that a page wants to open. */
export function destinationOfWindow(request: WindowLink): WindowDestination {
  const { url, site, type, disposition, features } = request;
  // The Time Assistant's page has the bridge, and an empty window would be part of it.
  if (isBlank(url)) return type === 'time-assistant' ? 'nothing' : 'blank-window';
  if (type === 'external') {
    if (isUrlFromSameDomain(url, site)) return 'new-tab';
    return isAuthNavigation(url, site) ? 'sign-in-window' : 'outside';
  }
  if (isSignInNavigation(request)) return 'sign-in-window';
  const sized = hasWindowFeatures(features);
  if (isIntegrationAuthPopup(url, site, { disposition, sized })) return 'connect-window';
  if (!isUrlFromSameDomain(url, site)) return 'outside';
  return isIdlePage(url) ? 'nothing' : 'new-tab';
}

/** A click this long ago still counts as the reason for a new window. */
const CLICK_MS = 5000;

interface ConnectLink extends Pick<Link, 'url' | 'site'> {
  disposition: string | null;
  /** How long ago somebody last used the window. */
  sinceInputMs: number;
}

/** Where a link goes that leaves an integration's sign-in window. */
export function destinationOfConnectLink(link: ConnectLink): 'new-tab' | 'outside' | 'nothing' {
  const { url, site, disposition, sinceInputMs } = link;
  if (!isUrlFromSameDomain(url, site)) return 'outside';
  if (isIdlePage(url)) return 'nothing';
  const asksForTab = disposition === 'foreground-tab' || disposition === 'background-tab';
  return asksForTab && sinceInputMs <= CLICK_MS ? 'new-tab' : 'outside';
}

export interface Navigation extends Link {
  type: TabType | null;
  /** An integration's sign-in has the tab. */
  isConnecting: boolean;
}

/** here: goes on in the tab · connect: too, as an integration's sign-in · others: as for windows */
export type NavigationDestination = 'here' | 'connect' | 'new-tab' | 'outside';

/** What becomes of a link that would replace the tab's own page. */
export function destinationOfNavigation(navigation: Navigation): NavigationDestination {
  const { url, from, site, type, isConnecting } = navigation;
  if (type === 'time-assistant') return isSameDocument(url, from) ? 'here' : 'outside';
  if (type === 'external') {
    const isOfService = isLoginUrl(url, site);
    if (isUrlFromSameDomain(url, site) || isOfService) return 'new-tab';
    return parseWebAddress(url) ? 'here' : 'outside';
  }
  if (isUrlFromSameDomain(url, site)) return 'here';
  if (isConnecting && !isUrlFromSameDomain(from, site) && parseWebAddress(url)) {
    return isWithinConnect(url, from, site) ? 'here' : 'outside';
  }
  if (isSignInNavigation(navigation)) return 'here';
  return isSameWindowConnectStart(url, site, { fromUrl: from }) ? 'connect' : 'outside';
}

/** The same page, perhaps at another place in it. */
function isSameDocument(url: string, other: string): boolean {
  const [page, otherPage] = [url, other].map((address) => address.split(/[?#]/, 1)[0]);
  return page === otherPage;
}

export interface Redirect extends Navigation {
  isMainFrame: boolean;
}

/** What becomes of an answer that sends a tab's page, or a frame in it, on to another address. */
export function destinationOfRedirect(
  redirect: Redirect,
): Exclude<NavigationDestination, 'new-tab'> {
  const { url, from, site, type, isConnecting, isMainFrame } = redirect;
  if (type === 'external') return 'here';
  if (type === 'time-assistant') return isMainFrame ? 'outside' : 'here';
  if (isConnecting) return 'here';
  const start = { fromUrl: from, redirected: true };
  const beginsConnect = isMainFrame && isSameWindowConnectStart(url, site, start);
  // An integration's start looks like a sign-in, too.
  if (beginsConnect && isIntegrationAuthStartUrl(from, from)) return 'connect';
  if (shouldKeepInApp(redirect)) return 'here';
  if (beginsConnect) return 'connect';
  return isAuthNavigation(url, site) ? 'outside' : 'here';
}

/** What a tab may load first. The rest of the schemes is the app's own to use, not a page's. */
const FIRST_ADDRESS = /^(?:https?:\/\/|about:blank$|data:image\/|blob:https?:\/\/)/i;

export const mayOpenInTab = (url: string): boolean => FIRST_ADDRESS.test(url);
