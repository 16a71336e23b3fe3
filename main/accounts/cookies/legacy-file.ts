import { writeStateFileSync } from '@main/shared/files/state-file';
import type { Session } from 'electron';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { logSession } from '../session-log';
import { holdsSession } from './auth-cookie';

interface LegacyCookie {
  name: string;
  value: string;
  path?: string;
  httpOnly?: boolean;
  expirationDate?: number;
}

/** The cookies of older versions, by account. Only ever read, and deleted once all are moved. */
export class LegacyCookieFile {
  private store: Map<string, LegacyCookie[]> | undefined;

  constructor(private readonly file: string) {}

  has(accountUuid: string): boolean {
    return this.cookies().has(accountUuid);
  }

  /**
   * Uses the account's cookies where its session has none, and drops them from the file. Those that
   * could not be moved, as when the app quits meanwhile, stay for the next time.
   */
  async move(accountUuid: string, session: Session, host: string | null): Promise<boolean> {
    const cookies = this.cookies().get(accountUuid);
    if (!cookies || !host) return false;
    let restored = 0;
    try {
      if (await holdsSession(session, host)) {
        const message = `Discarding legacy cookie mirror for ${accountUuid} — partition already has a session`;
        logSession('INFO', message);
      } else {
        restored = await restoreCookies(cookies, { accountUuid, session, host });
        if (restored < cookies.length) return restored > 0;
      }
      this.forget(accountUuid);
    } catch (error) {
      logSession('ERROR', 'Legacy cookie migration failed', error);
    }
    return restored > 0;
  }

  forget(accountUuid: string): void {
    const store = this.cookies();
    // Two moves of one account can overlap; the first to end has written the file.
    if (!store.delete(accountUuid)) return;
    if (store.size > 0) {
      this.write(store);
      return;
    }
    try {
      rmSync(this.file, { force: true });
      logSession('INFO', 'Removed legacy account-cookies.json');
    } catch (error) {
      logSession('WARN', 'Could not remove legacy cookie store file', error);
    }
  }

  /** Drops the cookies of accounts that are stored no longer. */
  forgetOthers(accountUuids: readonly string[]): void {
    for (const uuid of [...this.cookies().keys()]) {
      if (!accountUuids.includes(uuid)) this.forget(uuid);
    }
  }

  private cookies(): Map<string, LegacyCookie[]> {
    this.store ??= this.read();
    return this.store;
  }

  private read(): Map<string, LegacyCookie[]> {
    try {
      if (!existsSync(this.file)) return new Map();
      return readStore(JSON.parse(readFileSync(this.file, 'utf8')));
    } catch (error) {
      logSession('ERROR', 'Error loading cookie store', error);
      return new Map();
    }
  }

  private write(store: ReadonlyMap<string, LegacyCookie[]>): void {
    try {
      const text = JSON.stringify(Object.fromEntries(store), null, 2);
      writeStateFileSync(this.file, text, { mode: 0o600 });
    } catch (error) {
      logSession('ERROR', 'Error saving cookie store', error);
    }
  }
}

function readStore(stored: unknown): Map<string, LegacyCookie[]> {
  const store = new Map<string, LegacyCookie[]>();
  for (const [accountUuid, cookies] of Object.entries(stored ?? {})) {
    const usable = Array.isArray(cookies) ? cookies.filter(isUsable) : [];
    if (usable.length > 0) store.set(accountUuid, usable);
  }
  return store;
}

function isUsable(cookie: Partial<LegacyCookie> | null): cookie is LegacyCookie {
  return Boolean(cookie?.name && cookie.value);
}

async function restoreCookies(
  cookies: readonly LegacyCookie[],
  { accountUuid, session, host }: { accountUuid: string; session: Session; host: string },
): Promise<number> {
  let restored = 0;
  for (const { name, value, path = '/', httpOnly, expirationDate } of cookies) {
    try {
      await session.cookies.set({
        url: `https://${host}${path}`,
        name,
        value,
        path,
        secure: true,
        httpOnly: httpOnly !== false,
        expirationDate,
        sameSite: 'no_restriction',
      });
      restored += 1;
    } catch (error) {
      logSession('WARN', `Could not recover legacy cookie ${name} for ${accountUuid}`, error);
    }
  }
  if (restored > 0) {
    await session.cookies.flushStore();
    logSession('INFO', `Recovered session for ${accountUuid} from legacy cookie mirror`);
  }
  return restored;
}
