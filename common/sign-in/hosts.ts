import { BUILD_CONFIG } from '../build-config';

/** Identity providers: these hosts and everything under them. */
const AUTH_HOSTS = [
  'login.microsoftonline.com',
  'login.microsoft.com',
  'login.windows.net',
  'login.live.com',
  'okta.com',
  'oktapreview.com',
  'onelogin.com',
  'auth0.com',
  'pingidentity.com',
  'duosecurity.com',
];

const GOOGLE_ACCOUNTS = /^accounts\.google\.[a-z]{2,3}(?:\.[a-z]{2})?$/i;
const OTHER_GOOGLE_HOSTS = new Set([
  'accounts.youtube.com',
  'myaccount.google.com',
  'gds.google.com',
]);

function isHostOrUnder(host: string, domain: string): boolean {
  return host === domain || host.endsWith(`.${domain}`);
}

/** A host of the service itself: its domain or anything under it, sites included. */
export function isLumivaneHost(host: string): boolean {
  return isHostOrUnder(host.toLowerCase(), BUILD_CONFIG.serviceDomain);
}

/** Sites sign in through these on their way from an identity provider. */
export function isLumivaneAuthRelayHost(host: string): boolean {
  return BUILD_CONFIG.signInRelayHosts.some((relay) => relay === host.toLowerCase());
}

export function isGoogleAuthHost(host: string): boolean {
  return GOOGLE_ACCOUNTS.test(host) || OTHER_GOOGLE_HOSTS.has(host.toLowerCase());
}

export function isIdentityProviderHost(host: string): boolean {
  const name = host.toLowerCase();
  return isGoogleAuthHost(name) || AUTH_HOSTS.some((provider) => isHostOrUnder(name, provider));
}
