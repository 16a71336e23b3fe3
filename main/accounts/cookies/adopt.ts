import { session, type Session } from 'electron';
import { addressOf, cookieCoversHost, isDomainWide } from './auth-cookie';
import { logSession } from '../session-log';

/**
 * Copies a host's session cookies, the httpOnly ones, from the default session into an account's.
 * Answers how many were set.
 */
export async function adoptSessionCookies(
  accountSession: Session,
  { accountUuid, host }: { accountUuid: string; host: string | null },
): Promise<number> {
  if (!host) return 0;
  try {
    const cookies = await session.defaultSession.cookies.get({});
    let adopted = 0;
    for (const cookie of cookies) {
      if (!cookie.httpOnly || !cookieCoversHost(cookie, host)) continue;
      const { name, value, domain, path, secure, httpOnly, expirationDate, sameSite } = cookie;
      try {
        await accountSession.cookies.set({
          url: addressOf(cookie),
          name,
          value,
          // With a domain, a host-only cookie would become domain-wide.
          ...(isDomainWide(cookie) && { domain }),
          path,
          secure,
          httpOnly,
          expirationDate,
          sameSite,
        });
        adopted += 1;
      } catch (error) {
        logSession('WARN', `Could not adopt cookie ${name} for ${host}`, error);
      }
    }
    if (adopted > 0) {
      await accountSession.cookies.flushStore();
      const message = `Adopted ${adopted} session cookie(s) for ${host} into account ${accountUuid}`;
      logSession('INFO', message);
    }
    return adopted;
  } catch (error) {
    logSession('ERROR', 'Failed to adopt session from default session', error);
    return 0;
  }
}
