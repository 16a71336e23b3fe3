import { isInstallationHost } from '../hosts';
import { isErrorCode } from './callback';

const REDIRECT_URI = 'lumivane://auth';
const LOGIN_PATH = '/launchpad/login';
export const TOKEN_PATH = '/launchpad/v1/token.json';
const AUTHENTICATE_PATH = '/launchpad/v1/authenticate';

const HOST_LABEL = /^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?$/;

export function buildAuthorizeUrl(options: {
  launchpadOrigin: string;
  clientId: string;
  state: string;
  codeChallenge: string;
}): string {
  const query = new URLSearchParams({
    client_id: options.clientId,
    redirect_uri: REDIRECT_URI,
    state: options.state,
    code_challenge: options.codeChallenge,
    code_challenge_method: 'S256',
  });
  return `${options.launchpadOrigin}${LOGIN_PATH}?${query}`;
}

export function buildTokenRequestBody(options: {
  clientId: string;
  code: string;
  codeVerifier: string;
}): string {
  return JSON.stringify({
    grant_type: 'authorization_code',
    code: options.code,
    client_id: options.clientId,
    redirect_uri: REDIRECT_URI,
    code_verifier: options.codeVerifier,
  });
}

/** Opening it turns the token into the site's session cookie. */
export function buildAuthenticateUrl(installationUrl: string, token: string): string {
  const query = new URLSearchParams({
    token,
    continue: installationUrl,
    fail: `${installationUrl}${LOGIN_PATH.slice(1)}`,
  });
  return `${installationUrl}${AUTHENTICATE_PATH.slice(1)}?${query}`;
}

export interface InstallationOrigin {
  /** Ends in "/". */
  url: string;
  host: string;
}

/** The site at an address that the service named; null for one that the app must not trust. */
export function installationOrigin(
  address: unknown,
  { allowHttp }: { allowHttp: boolean },
): InstallationOrigin | null {
  if (typeof address !== 'string' || !URL.canParse(address)) return null;
  const { protocol, username, password, host, hostname, port } = new URL(address);
  const isTrusted =
    (protocol === 'https:' || (allowHttp && protocol === 'http:')) &&
    !username &&
    !password &&
    (!port || allowHttp) &&
    isDomainName(hostname) &&
    isInstallationHost(hostname);
  return isTrusted ? { url: `${protocol}//${host}/`, host: hostname } : null;
}

/** A name with two labels or more; one whose last label has no letter is an IP address. */
function isDomainName(host: string): boolean {
  const labels = host.split('.');
  return (
    host.length <= 253 &&
    labels.length > 1 &&
    labels.every((label) => HOST_LABEL.test(label)) &&
    /[a-z]/.test(labels.at(-1) ?? '')
  );
}

export interface AuthenticateOutcome {
  result: 'signed-in' | 'refused' | 'failed';
  error: string | null;
}

/** What it means that the site sends the authenticating page here. */
export function classifyAuthenticateRedirect(
  address: string,
  installationUrl: string,
): AuthenticateOutcome | { result: 'unrelated'; error: null } {
  const unrelated = { result: 'unrelated', error: null } as const;
  if (!URL.canParse(address)) return unrelated;
  const { origin, pathname, searchParams } = new URL(address);
  if (origin !== new URL(installationUrl).origin) return unrelated;
  const error = searchParams.get('error');
  if (error === null) return pathname === '/' ? { result: 'signed-in', error: null } : unrelated;
  if (pathname.replace(/\/+$/, '') !== LOGIN_PATH) return unrelated;
  return {
    result: error === 'access_denied' ? 'refused' : 'failed',
    error: isErrorCode(error) ? error : 'unknown',
  };
}
