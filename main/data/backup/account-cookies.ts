import { addressOf, isDomainWide } from '@main/accounts/cookies/auth-cookie';
import type { SessionManager } from '@main/accounts/session-manager';
import type { Cookie, CookiesSetDetails } from 'electron';

import type { BackupLog } from './backup-log';
import type { BackupPayload, StoredCookie } from './payload';

type CookiesByAccount = BackupPayload['cookiesByAccount'];

/** The cookies of the accounts' sessions, as backups hold them. */
export class AccountCookies {
  constructor(
    private readonly sessions: Pick<
      SessionManager,
      | 'getAccountCookies'
      | 'clearAccountCookies'
      | 'getAccountSession'
      | 'flush'
      | 'takeOverLegacySession'
    >,
    private readonly log: BackupLog,
  ) {}

  async read(accountUuids: readonly string[]): Promise<CookiesByAccount> {
    const cookiesByAccount: CookiesByAccount = {};
    for (const uuid of accountUuids) {
      try {
        // Nobody may have gone to that account since an older version.
        await this.sessions.takeOverLegacySession(uuid);
        const cookies = await this.sessions.getAccountCookies(uuid);
        cookiesByAccount[uuid] = cookies.map(storedCookieOf);
      } catch (error) {
        this.log('WARN', 'Could not read cookies for an account', { uuid, error: String(error) });
        cookiesByAccount[uuid] = [];
      }
    }
    return cookiesByAccount;
  }

  /** Gives each account's session exactly these cookies. Answers how many were set. */
  async replace(cookiesByAccount: CookiesByAccount): Promise<number> {
    let restored = 0;
    for (const [accountUuid, cookies] of Object.entries(cookiesByAccount)) {
      await this.clear(accountUuid);
      const session = this.sessions.getAccountSession(accountUuid);
      for (const cookie of cookies) {
        try {
          await session.cookies.set(detailsOf(cookie));
          restored += 1;
        } catch (error) {
          const { name, domain } = cookie;
          const data = { accountUuid, name, domain, error: String(error) };
          this.log('WARN', 'Could not restore a cookie', data);
        }
      }
      await this.sessions.flush(accountUuid);
    }
    return restored;
  }

  /** Undoes a `replace` of these accounts: who had no cookies before ends without any. */
  async putBack(previous: CookiesByAccount, accountUuids: readonly string[]): Promise<void> {
    const cookies = accountUuids.map((uuid) => [uuid, previous[uuid] ?? []] as const);
    await this.replace(Object.fromEntries(cookies));
  }

  private async clear(accountUuid: string): Promise<void> {
    try {
      await this.sessions.clearAccountCookies(accountUuid);
    } catch (error) {
      const data = { accountUuid, error: String(error) };
      this.log('WARN', 'Could not clear cookies before restoring', data);
    }
  }
}

function storedCookieOf(cookie: Cookie): StoredCookie {
  const { name, value, domain = '', path = '/', sameSite, expirationDate } = cookie;
  return {
    name,
    value,
    domain,
    path,
    secure: cookie.secure === true,
    httpOnly: cookie.httpOnly === true,
    hostOnly: !isDomainWide(cookie),
    sameSite,
    ...(expirationDate !== undefined && { expirationDate }),
  };
}

function detailsOf(cookie: StoredCookie): CookiesSetDetails {
  const { hostOnly, domain, ...details } = cookie;
  // With a domain, a host-only cookie would become domain-wide.
  return { ...details, url: addressOf(cookie), ...(!hostOnly && { domain }) };
}
