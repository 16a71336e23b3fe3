import { parseAddress, parseWebAddress, segmentPattern } from './address';
import { isIdentityProviderHost, isLumivaneHost } from './hosts';
import { TOKEN_HAND_OVER } from './remember-me';
import { SIGN_IN_SURFACE } from './surface';

/*
 * Which pages belong to signing in. Anybody can give a page any path: it counts only on the
 * service's own hosts and on that of `site`, the account's, which may have a domain of its own. An
 * address that can't be read belongs to nothing.
 */

const LAUNCHPAD = segmentPattern(['launchpad']);
const SAML_ASSERTION = segmentPattern(['samlauth/acs']);
const AUTHORIZE = /(?:^|\/)authorize(?:\.[a-z]+)?(?=\/|$)/i;
const OAUTH = segmentPattern(['oauth2?']);

/** Where a sign-in page says that it leads afterwards. */
const REDIRECT_PARAMETERS = ['redirect_uri', 'RelayState', 'retURL', 'continue'];

/** Null for a page that is neither the service's nor the site's. */
function parseOwnAddress(address: string, site: string | null | undefined): URL | null {
  const url = parseWebAddress(address);
  if (!url) return null;
  const isOwn = isLumivaneHost(url.hostname) || url.hostname === parseAddress(site)?.hostname;
  return isOwn ? url : null;
}

export function isLoginUrl(address: string, site?: string | null): boolean {
  const { pathname = '' } = parseOwnAddress(address, site) ?? {};
  return pathname.includes('/launchpad') || pathname.includes('samlauth/');
}

export function isLaunchpadPageUrl(address: string): boolean {
  return LAUNCHPAD.test(parseWebAddress(address)?.pathname ?? '');
}

/** Loading such an address a second time fails: its code or assertion is used up. */
export function isSingleUseSignInUrl(address: string, site?: string | null): boolean {
  const url = parseOwnAddress(address, site);
  if (!url) return false;
  const { pathname, searchParams } = url;
  return (
    TOKEN_HAND_OVER.test(pathname) ||
    SAML_ASSERTION.test(pathname) ||
    (LAUNCHPAD.test(pathname) && searchParams.has('code'))
  );
}

export function isAuthSurfaceUrl(address: string, site?: string | null): boolean {
  const url = parseOwnAddress(address, site);
  if (!url) return false;
  return (
    isLoginUrl(address, site) ||
    SIGN_IN_SURFACE.test(url.pathname) ||
    SIGN_IN_SURFACE.test(url.hash.slice(1))
  );
}

/** Whether the address asks somebody to let one service use another. */
export function isOAuthShapedUrl(address: string): boolean {
  const url = parseWebAddress(address);
  if (!url) return false;
  const { pathname, searchParams } = url;
  const hasAny = (...names: string[]): boolean => names.some((name) => searchParams.has(name));
  return (
    (searchParams.has('client_id') && hasAny('redirect_uri', 'response_type')) ||
    (AUTHORIZE.test(pathname) && hasAny('client_id', 'response_type', 'redirect_uri')) ||
    (OAUTH.test(pathname) && hasAny('client_id', 'redirect_uri', 'response_type', 'state', 'scope'))
  );
}

/** Whether the address takes part in a sign-in to the service, or to the opener's site. */
export function isAuthNavigation(address: string, opener?: string | null): boolean {
  const url = parseAddress(address);
  if (!url) return false;
  if (isLoginUrl(address) || isIdentityProviderHost(url.hostname)) return true;
  const openerHost = parseAddress(opener)?.hostname;
  return REDIRECT_PARAMETERS.some((name) => {
    const target = redirectTarget(url, url.searchParams.get(name));
    return target !== null && (isLumivaneHost(target) || target === openerHost);
  });
}

function redirectTarget({ host }: URL, value: string | null): string | null {
  if (!value) return null;
  const address = value.startsWith('http') ? value : `https://${host}/${value.replace(/^\//, '')}`;
  return parseAddress(address)?.hostname ?? null;
}
