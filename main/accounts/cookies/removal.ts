import type { Session } from 'electron';
import { addressOf, AUTH_COOKIE, domainOf, isDomainWide } from './auth-cookie';
import { logSession } from '../session-log';

/**
 * Expires the domain-wide session cookies beside a host-only one: sent together, the stale one can
 * win. A host without a host-only cookie keeps what it has.
 */
export async function removeStaleAuthCookies(
  session: Session,
  host: string | null,
): Promise<number> {
  if (!host) return 0;
  try {
    const cookies = await session.cookies.get({ name: AUTH_COOKIE });
    const ofHost = cookies.filter((cookie) => domainOf(cookie) === host);
    if (ofHost.every(isDomainWide)) return 0;

    let removed = 0;
    for (const cookie of ofHost.filter(isDomainWide)) {
      const { name, domain, path, secure, httpOnly } = cookie;
      try {
        // `remove` would take the host-only cookie of the same name with it.
        await session.cookies.set({
          url: addressOf(cookie),
          name,
          value: '',
          domain,
          path,
          secure,
          httpOnly,
          expirationDate: 1,
        });
        removed += 1;
      } catch (error) {
        logSession('WARN', `Could not remove stale ${name} for ${domain}`, error);
      }
    }
    if (removed > 0) {
      await session.cookies.flushStore();
      const message = `Removed ${removed} stale domain-scoped ${AUTH_COOKIE} cookie(s) for ${host}`;
      logSession('INFO', message);
    }
    return removed;
  } catch (error) {
    logSession('ERROR', 'Failed to prune duplicate auth cookies', error);
    return 0;
  }
}

export async function removeAllCookies(session: Session): Promise<void> {
  for (const cookie of await session.cookies.get({})) {
    if (!domainOf(cookie)) continue;
    const address = addressOf(cookie);
    try {
      await session.cookies.remove(address, cookie.name);
    } catch (error) {
      const message = `Failed to remove cookie ${cookie.name} for ${address}`;
      logSession('WARN', message, error);
    }
  }
}
