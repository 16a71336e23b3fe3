import type { Cookie, Session } from 'electron';

/** The service's session cookie. The service alone sets it. */
export const AUTH_COOKIE = 'lv-auth';

export function domainOf(cookie: Pick<Cookie, 'domain'>): string {
  return (cookie.domain ?? '').replace(/^\./, '');
}

export function cookieCoversHost(cookie: Pick<Cookie, 'domain'>, host: string): boolean {
  const domain = domainOf(cookie);
  return domain === host || domain.endsWith(`.${host}`);
}

export function isDomainWide(cookie: Pick<Cookie, 'domain'>): boolean {
  return cookie.domain?.startsWith('.') ?? false;
}

/** An address that the cookie's own domain and path belong to, as its writes and removals need. */
export function addressOf(cookie: Cookie): string {
  return `${cookie.secure ? 'https' : 'http'}://${domainOf(cookie)}${cookie.path ?? '/'}`;
}

export async function holdsSession(session: Session, host: string): Promise<boolean> {
  const cookies = await session.cookies.get({ name: AUTH_COOKIE });
  return cookies.some((cookie) => cookieCoversHost(cookie, host));
}
