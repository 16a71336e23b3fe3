import type { AccountRecord } from '@common/accounts/records';
import { parseAddress } from '@common/sign-in/address';
import { currentAccountId } from '@main/shared/account-ids';
import { app, session, type Cookie, type Session } from 'electron';
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { configureAccountSession } from './account-session';
import { adoptSessionCookies } from './cookies/adopt';
import { AUTH_COOKIE, holdsSession } from './cookies/auth-cookie';
import { LegacyCookieFile } from './cookies/legacy-file';
import { removeAllCookies, removeStaleAuthCookies } from './cookies/removal';
import { SignInWatches } from './cookies/sign-in-watches';
import { removePartitions } from './partition-folders';
import { requestSession } from './requests/session-request';
import { logSession } from './session-log';
import { untilUnused } from './until-unused';

interface EnsuredSessions {
  success: boolean;
  successCount: number;
  totalAccounts: number;
}

type FindAccount = (accountUuid: string) => Promise<AccountRecord | null>;

/**
 * The one owner of the accounts' cookie partitions: nobody else forms their names. Operations log
 * their failures and answer false or 0, except where they say otherwise.
 */
export class SessionManager {
  static readonly AUTH_COOKIE = AUTH_COOKIE;

  private readonly configured = new Map<string, Session>();
  private readonly legacyCookies: LegacyCookieFile;
  /** By account, once a run: what can't be taken over now can't a moment later either. */
  private readonly legacyTakeOvers = new Map<string, Promise<void>>();
  private readonly signInWatches = new SignInWatches();
  private findAccount: FindAccount = () => Promise.resolve(null);

  constructor(folder: string) {
    this.legacyCookies = new LegacyCookieFile(path.join(folder, 'account-cookies.json'));
  }

  /** Tells where the stored accounts are. Until then their sessions are used as they are. */
  readAccountsWith(findAccount: FindAccount): void {
    this.findAccount = findAccount;
  }

  getPartitionName(accountUuid: string | null | undefined): string | undefined {
    return accountUuid ? `persist:account_${accountUuid}` : undefined;
  }

  /** The account's session with its hooks in place; the default session without an account. */
  getAccountSession(accountUuid: string | null | undefined): Session {
    const partition = this.getPartitionName(accountUuid);
    if (!accountUuid || !partition) return session.defaultSession;
    this.ensureSessionHeadersConfigured(accountUuid);
    return session.fromPartition(partition);
  }

  /** Sets the user agent, request hooks and permissions of an account's partition, once. */
  ensureSessionHeadersConfigured(accountUuid: string | null | undefined): void {
    const partition = this.getPartitionName(accountUuid);
    if (!accountUuid || !partition || this.configured.has(partition)) return;
    const accountSession = session.fromPartition(partition);
    configureAccountSession(accountSession, accountUuid);
    this.configured.set(partition, accountSession);
  }

  isAccountSession(candidate: Session): boolean {
    return [...this.configured.values()].includes(candidate);
  }

  /** The id, and with it the partition, of an account that is being added. */
  generateAccountSessionUuid(): string {
    return randomUUID();
  }

  getInstallationHost(account: AccountRecord): string | null {
    const { apiEndPoint, url } = account.account?.installation ?? {};
    // Early records kept the site's address at the top.
    const address = apiEndPoint || url || (account as { url?: string }).url;
    return parseAddress(address)?.hostname || null;
  }

  async hasSessionCookie(
    accountUuid: string | null | undefined,
    host: string | null,
  ): Promise<boolean> {
    if (!host) return false;
    try {
      return await holdsSession(this.getAccountSession(accountUuid), host);
    } catch {
      return false;
    }
  }

  /**
   * Makes a session from the token of an older version: the service sets its cookie in the answer
   * to a profile request. Rejects when none came of it.
   */
  async setAuthCookie(
    accountUuid: string,
    accessToken: string,
    apiEndPoint: string,
  ): Promise<true> {
    const accountSession = this.getAccountSession(accountUuid);
    return requestSession({ session: accountSession, accountUuid, accessToken, apiEndPoint });
  }

  /** Answers how many were removed. */
  pruneDuplicateAuthCookies(accountUuid: string, host: string | null): Promise<number> {
    return removeStaleAuthCookies(this.getAccountSession(accountUuid), host);
  }

  /** Takes over the cookies of a sign-in that older versions made in the default session. */
  adoptSessionFromDefaultSession(accountUuid: string, host: string | null): Promise<number> {
    return adoptSessionCookies(this.getAccountSession(accountUuid), { accountUuid, host });
  }

  async flush(accountUuid: string): Promise<void> {
    try {
      await this.getAccountSession(accountUuid).cookies.flushStore();
    } catch (error) {
      logSession('WARN', 'Cookie flush failed', error);
    }
  }

  /**
   * Signs a stored account in with what is known of it here: its own session, or one that an older
   * version left. Answers whether it has a session; without one its pages show the sign-in form.
   */
  async signInStoredAccount(accountUuid: string): Promise<boolean> {
    try {
      this.ensureSessionHeadersConfigured(accountUuid);
      const account = await this.findAccount(accountUuid);
      if (!account) throw new Error('The account is not stored');
      await this.takeOverLegacySession(accountUuid);
      return await this.ensureAccountSession(account);
    } catch (error) {
      logSession('ERROR', `The session of account ${accountUuid} could not be prepared`, error);
      return false;
    }
  }

  /**
   * The session for a request of the account that has this id, or had it when the caller read it:
   * somebody who signs in anew can get another one. Never rejects.
   */
  async sessionForRequest(accountUuid: string | null | undefined): Promise<Session> {
    const current = accountUuid && currentAccountId(accountUuid);
    await this.takeOverLegacySession(current);
    return this.getAccountSession(current);
  }

  /** Must come before an account's first request, which would go out signed off. Never rejects. */
  takeOverLegacySession(accountUuid: string | null | undefined): Promise<void> {
    if (!accountUuid || !this.legacyCookies.has(accountUuid)) return Promise.resolve();
    const underWay = this.legacyTakeOvers.get(accountUuid);
    if (underWay) return underWay;
    const takeOver = this.findAccount(accountUuid).then(
      async (account) => {
        const host = account && this.getInstallationHost(account);
        if (host) await this.migrateLegacyCookieStore(accountUuid, host);
      },
      (error: unknown) => logSession('ERROR', 'Legacy cookie migration failed', error),
    );
    this.legacyTakeOvers.set(accountUuid, takeOver);
    return takeOver;
  }

  /** Answers whether the account's partition ends with a live session. */
  async ensureAccountSession(account: AccountRecord): Promise<boolean> {
    const { uuid } = account;
    if (!uuid) return false;
    const host = this.getInstallationHost(account);
    await this.pruneDuplicateAuthCookies(uuid, host);
    if (await this.hasSessionCookie(uuid, host)) {
      logSession('DEBUG', `Account ${uuid} already has a session — leaving it untouched`);
      return true;
    }
    const adopted = await this.adoptSessionFromDefaultSession(uuid, host);
    if (adopted > 0 && (await this.hasSessionCookie(uuid, host))) {
      logSession('INFO', `Recovered session for account ${uuid} from the default session jar`);
      return true;
    }
    return this.bootstrapSession(account);
  }

  /** One account after the other. */
  async ensureAccountSessions(
    accounts: readonly AccountRecord[] | null | undefined,
  ): Promise<EnsuredSessions> {
    if (!accounts?.length) {
      logSession('DEBUG', 'ensureAccountSessions called with no accounts');
      return { success: false, successCount: 0, totalAccounts: 0 };
    }
    let successCount = 0;
    for (const account of accounts) {
      if (await this.ensureAccountSession(account)) successCount += 1;
    }
    const result = { success: successCount > 0, successCount, totalAccounts: accounts.length };
    logSession('INFO', 'ensureAccountSessions result', result);
    return result;
  }

  /** Rejects when the cookies can't be read. */
  getAccountCookies(accountUuid: string): Promise<Cookie[]> {
    return this.getAccountSession(accountUuid).cookies.get({});
  }

  clearAccountCookies(accountUuid: string): Promise<void> {
    return removeAllCookies(this.getAccountSession(accountUuid));
  }

  /** For a deleted account, once no window or page uses its partition any more. */
  async destroyAccountSession(accountUuid: string | null | undefined): Promise<boolean> {
    if (!accountUuid) return false;
    this.stopWatchingForReauthentication(accountUuid);
    this.legacyCookies.forget(accountUuid);
    try {
      const accountSession = this.getAccountSession(accountUuid);
      await Promise.all([accountSession.clearStorageData(), accountSession.clearCache()]);
      logSession('INFO', `Cleared session storage for deleted account ${accountUuid}`);
      return true;
    } catch (error) {
      const message = `Failed to clear session storage for account ${accountUuid}`;
      logSession('ERROR', message, error);
      return false;
    }
  }

  /**
   * For an id that its account has no longer, since somebody signed in anew. Pages that still live in
   * its session, such as one with text that isn't saved, keep it until they go.
   */
  async endFormerSession(accountUuid: string): Promise<void> {
    try {
      await untilUnused(this.getAccountSession(accountUuid));
      if (await this.findAccount(accountUuid)) return;
    } catch (error) {
      logSession('ERROR', 'A former session stays until the next start', error);
      return;
    }
    await this.destroyAccountSession(accountUuid);
  }

  /**
   * Signs out on the disk what belongs to no account: what a crash, a sign-in that nobody finished
   * or an earlier version left. A session that this run uses may be about to get its account.
   */
  async removeOrphanedSessions(accounts: readonly AccountRecord[]): Promise<void> {
    // The file that names them may be lost, and come back from a copy; so may an account's id.
    if (accounts.length === 0 || accounts.some(({ uuid }) => !uuid)) return;
    const accountIds = accounts.map(({ uuid }) => uuid);
    this.legacyCookies.forgetOthers(accountIds);
    const stored = accountIds.map((uuid) => this.getPartitionName(uuid));
    // Asked for each anew: somebody may sign in meanwhile.
    const isWanted = (name: string): boolean =>
      [...stored, ...this.configured.keys()].some((one) => one?.toLowerCase() === name);
    await removePartitions((name) => /^persist:account_[\w-]+$/.test(name) && !isWanted(name));
  }

  /**
   * Calls back once, when the account's partition gets a fresh session, for the host when one is
   * given. Replaces the account's earlier watch; the answer ends this one.
   */
  watchForReauthentication(
    accountUuid: string | null | undefined,
    callback: () => void | Promise<void>,
    host: string | null = null,
  ): () => void {
    if (!accountUuid) return () => {};
    const accountSession = this.getAccountSession(accountUuid);
    return this.signInWatches.start(accountSession, { accountUuid, host, callback });
  }

  stopWatchingForReauthentication(accountUuid: string): void {
    this.signInWatches.stop(accountUuid);
  }

  /** Takes the account's entry out of the cookie file of older versions; true when it was used. */
  migrateLegacyCookieStore(accountUuid: string, host: string | null): Promise<boolean> {
    return this.legacyCookies.move(accountUuid, this.getAccountSession(accountUuid), host);
  }

  private async bootstrapSession({ uuid, account }: AccountRecord): Promise<boolean> {
    const token = account?.access_token;
    const endPoint = account?.installation?.apiEndPoint;
    if (!token || !endPoint) {
      const message = `Account ${uuid} has no session and no token to bootstrap one`;
      logSession('WARN', message);
      return false;
    }
    try {
      await this.setAuthCookie(uuid, token, endPoint);
    } catch (error) {
      const message = `Could not bootstrap session for account ${uuid} — user will sign in in-app`;
      logSession('WARN', message, error);
      return false;
    }
    await this.flush(uuid);
    logSession('INFO', `Bootstrapped session for account ${uuid}`);
    return true;
  }
}

export const sessionManager = new SessionManager(app.getPath('userData'));
