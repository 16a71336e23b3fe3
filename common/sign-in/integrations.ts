import { parseAddress, parseWebAddress } from './address';
import { isAuthNavigation, isLoginUrl, isOAuthShapedUrl } from './addresses';
import { isIdentityProviderHost, isLumivaneAuthRelayHost } from './hosts';

/*
 * Connecting a site with an outside service: the site opens that service's authorisation page, in a
 * small window or in its own place, and gets the person back afterwards.
 */

/** Where the site itself begins to connect. */
const STARTS = [
  /^\/synthesis(?:\/[^/]+)*\/(?:oauth|install)(?=\/|$)/i,
  /^\/ai\/agentic\/api\/v1\/appmixer-proxy\/(?:[^/]+\/)*(?:oauth2?|auth|authorize|authenticate)(?=\/|$)/i,
  /^\/projects\/api\/v3\/reporting\/oauth\//i,
];

const CONNECT_STEP = /(?:^|\/)(?:oauth2?|auth|authorize|install|connect|callback)(?=[/.]|$)/i;

const RETURN_PARAMETERS = [
  'redirect_uri',
  'RelayState',
  'retURL',
  'continue',
  'return_to',
  'returnTo',
];

export function isIntegrationAuthStartUrl(address: string, base: string): boolean {
  const site = parseAddress(base);
  if (!site || !URL.canParse(address, base)) return false;
  const url = new URL(address, base);
  return url.host === site.host && STARTS.some((start) => start.test(url.pathname));
}

export interface Popup {
  disposition?: string;
  /** Opened from such a window. */
  nested?: boolean;
  /** Asked for with a size or place of its own. */
  sized?: boolean;
}

/** Whether a new window belongs to an authorisation, so that it must keep its opener. */
export function isIntegrationAuthPopup(
  address: string,
  opener: string | null | undefined,
  { disposition, nested = false, sized = false }: Popup = {},
): boolean {
  const url = parseWebAddress(address);
  const site = parseAddress(opener);
  if (!url || !site || disposition === 'background-tab') return false;
  if (url.host === site.host) {
    if (isLoginUrl(address, site.href)) return false;
    return (
      isIntegrationAuthStartUrl(address, site.href) ||
      isOAuthShapedUrl(address) ||
      (sized && CONNECT_STEP.test(url.pathname))
    );
  }
  if (!sized || !(isOAuthShapedUrl(address) || isAuthNavigation(address, site.href))) return false;
  return nested || returnHosts(url).includes(site.host);
}

/** Whether a navigation takes a site's page off to an authorisation that leads back to it. */
export function isSameWindowConnectStart(
  address: string,
  base: string | null | undefined,
  { fromUrl, redirected = false }: { fromUrl: string; redirected?: boolean },
): boolean {
  const url = parseWebAddress(address);
  const from = parseAddress(fromUrl);
  const site = parseAddress(base);
  if (!url || !from || !site || from.host !== site.host || url.host === site.host) return false;
  if (isLumivaneAuthRelayHost(url.hostname)) return true;
  if (!isOAuthShapedUrl(address)) return redirected && isIdentityProviderHost(url.hostname);
  const leadsBack = (host: string): boolean => host === site.host || isLumivaneAuthRelayHost(host);
  return redirected || returnHosts(url).some(leadsBack);
}

/** Whether a page still belongs to the authorisation that began at `start`. */
export function isWithinConnect(
  address: string,
  start: string | null | undefined,
  base: string | null | undefined,
): boolean {
  const url = parseWebAddress(address);
  if (!url) return false;
  const startHost = parseAddress(start)?.hostname;
  return (
    url.host === parseAddress(base)?.host ||
    isLumivaneAuthRelayHost(url.hostname) ||
    isIdentityProviderHost(url.hostname) ||
    isOAuthShapedUrl(address) ||
    (startHost !== undefined && registrableDomain(url.hostname) === registrableDomain(startHost))
  );
}

function returnHosts({ searchParams }: URL): string[] {
  return RETURN_PARAMETERS.flatMap((name) => parseWebAddress(searchParams.get(name))?.host ?? []);
}

/** The domain that somebody registers, as far as the labels tell: "example.co.uk", "example.com". */
function registrableDomain(host: string): string {
  if (/^\d+(?:\.\d+){3}$/.test(host) || host.includes(':') || host.startsWith('[')) return host;
  const labels = host.split('.');
  const [second = '', last = ''] = labels.slice(-2);
  const isCountryEnding = labels.length > 2 && last.length === 2 && second.length <= 3;
  return labels.slice(isCountryEnding ? -3 : -2).join('.');
}
