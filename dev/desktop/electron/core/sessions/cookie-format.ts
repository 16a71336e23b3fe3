/** A cookie as the browser tells it over the DevTools protocol. */
export interface BrowserCookie {
  name: string;
  value: string;
  /** Begins with a dot when sub-domains get the cookie, too. */
  domain: string;
  path: string;
  /** Seconds since 1970; −1 for a cookie of this run only. */
  expires: number;
  httpOnly: boolean;
  secure: boolean;
  sameSite?: 'Strict' | 'Lax' | 'None';
}

const toElectronSite = { Strict: 'strict', Lax: 'lax', None: 'no_restriction' } as const;
const toBrowserSite = { strict: 'Strict', lax: 'Lax', no_restriction: 'None' } as const;

export function toElectronCookie(cookie: BrowserCookie): Electron.Cookie {
  const { name, value, domain, path, secure, httpOnly, expires, sameSite } = cookie;
  const session = expires < 0;
  return {
    name,
    value,
    domain,
    hostOnly: !domain.startsWith('.'),
    path,
    secure,
    httpOnly,
    session,
    ...(!session && { expirationDate: expires }),
    sameSite: sameSite ? toElectronSite[sameSite] : 'unspecified',
  };
}

const refusal = (attribute: string): Error =>
  new Error(`Failed to set cookie - The cookie was set with an invalid ${attribute} attribute.`);

const isTrusted = ({ protocol, hostname }: URL): boolean =>
  protocol === 'https:' || /^(localhost|127\.)/.test(hostname);

/** Throws what Electron's `cookies.set` rejects with. */
export function toBrowserCookie(details: Electron.CookiesSetDetails): BrowserCookie {
  if (!URL.canParse(details.url)) throw refusal('Domain');
  const address = new URL(details.url);
  const { domain, sameSite = 'lax', secure = sameSite === 'no_restriction' } = details;
  if (sameSite !== 'unspecified' && !(sameSite in toBrowserSite))
    throw new Error(`Failed to convert '${sameSite}' to an appropriate cookie same site value`);
  if (domain && !belongsToHost(`.${domain.replace(/^\./, '')}`, address.hostname))
    throw refusal('Domain');
  if (secure && !isTrusted(address)) throw refusal('Secure');
  return {
    name: details.name ?? '',
    value: details.value ?? '',
    domain: domain ? `.${domain.replace(/^\./, '')}` : address.hostname,
    path: details.path ?? (address.pathname.replace(/\/[^/]*$/, '') || '/'),
    expires: details.expirationDate ?? -1,
    httpOnly: details.httpOnly ?? false,
    secure,
    ...(sameSite !== 'unspecified' && { sameSite: toBrowserSite[sameSite] }),
  };
}

const belongsToHost = (domain: string, host: string): boolean =>
  domain.startsWith('.') ? host === domain.slice(1) || host.endsWith(domain) : host === domain;

const belongsToPath = (cookiePath: string, path: string): boolean =>
  path === cookiePath || path.startsWith(cookiePath.endsWith('/') ? cookiePath : `${cookiePath}/`);

export function isSentTo(cookie: BrowserCookie, address: URL): boolean {
  return (
    belongsToHost(cookie.domain, address.hostname) &&
    belongsToPath(cookie.path, address.pathname) &&
    (!cookie.secure || isTrusted(address))
  );
}

export function matchesCookieFilter(
  cookie: BrowserCookie,
  filter: Electron.CookiesGetFilter,
): boolean {
  const { url, name, domain, path, secure, session, httpOnly } = filter;
  const wanted = domain?.replace(/^\./, '');
  const own = cookie.domain.replace(/^\./, '');
  return (
    (url === undefined || (URL.canParse(url) && isSentTo(cookie, new URL(url)))) &&
    (name === undefined || cookie.name === name) &&
    (wanted === undefined || own === wanted || own.endsWith(`.${wanted}`)) &&
    (path === undefined || cookie.path === path) &&
    (secure === undefined || cookie.secure === secure) &&
    (session === undefined || cookie.expires < 0 === session) &&
    (httpOnly === undefined || cookie.httpOnly === httpOnly)
  );
}

/** Reads one `Set-Cookie` header; undefined when the sender may not set such a cookie. */
export function readSetCookie(header: string, sender: URL): BrowserCookie | undefined {
  const [pair = '', ...attributes] = header.split(';');
  const at = pair.indexOf('=');
  if (at < 0) return undefined;
  const fields = new Map(
    attributes.map((attribute) => {
      const [name = '', ...value] = attribute.split('=');
      return [name.trim().toLowerCase(), value.join('=').trim()] as const;
    }),
  );
  const domain = fields.get('domain')?.replace(/^\./, '').toLowerCase();
  if (domain && !belongsToHost(`.${domain}`, sender.hostname)) return undefined;
  const maxAge = fields.get('max-age');
  const expires = fields.get('expires');
  const path = fields.get('path');
  const sameSite = (['Strict', 'Lax', 'None'] as const).find(
    (site) => site.toLowerCase() === fields.get('samesite')?.toLowerCase(),
  );
  const lifetime = Number(maxAge);
  const end = maxAge ? Date.now() / 1000 + lifetime : Date.parse(expires ?? '') / 1000;
  return {
    name: pair.slice(0, at).trim(),
    value: pair.slice(at + 1).trim(),
    domain: domain ? `.${domain}` : sender.hostname,
    path: path?.startsWith('/') ? path : sender.pathname.replace(/\/[^/]*$/, '') || '/',
    // The past removes a cookie, and anything before 1970 would read as "this run only".
    expires: Number.isNaN(end) ? -1 : Math.max(end, 1),
    httpOnly: fields.has('httponly'),
    secure: fields.has('secure'),
    ...(sameSite && { sameSite }),
  };
}

export const cookieKey = ({ name, domain, path }: BrowserCookie): string =>
  JSON.stringify([domain, path, name]);
