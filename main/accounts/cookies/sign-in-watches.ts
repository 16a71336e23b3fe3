import type { Cookie, Session } from 'electron';
import { AUTH_COOKIE, domainOf } from './auth-cookie';
import { removeStaleAuthCookies } from './removal';
import { logSession } from '../session-log';

interface SignInWatch {
  accountUuid: string;
  host: string | null;
  callback: () => void | Promise<void>;
}

/** Tells once that an account has signed in again: at most one watch an account. */
export class SignInWatches {
  private readonly endings = new Map<string, () => void>();

  start(session: Session, { accountUuid, host, callback }: SignInWatch): () => void {
    this.stop(accountUuid);

    const onChange = (_event: unknown, cookie: Cookie, _cause: string, removed: boolean): void => {
      if (removed || cookie.name !== AUTH_COOKIE) return;
      if (host && domainOf(cookie) !== host) return;
      const message = `Fresh ${AUTH_COOKIE} observed for account ${accountUuid} — reloading`;
      logSession('INFO', message);
      end();
      void removeStaleAuthCookies(session, host ?? domainOf(cookie)).then(() => run(callback));
    };
    const end = (): void => {
      session.cookies.off('changed', onChange);
      if (this.endings.get(accountUuid) === end) this.endings.delete(accountUuid);
    };

    session.cookies.on('changed', onChange);
    this.endings.set(accountUuid, end);
    return end;
  }

  stop(accountUuid: string): void {
    this.endings.get(accountUuid)?.();
  }
}

async function run(callback: SignInWatch['callback']): Promise<void> {
  try {
    await callback();
  } catch (error) {
    logSession('ERROR', 'Re-authentication callback failed', error);
  }
}
