import { AUTH_COOKIE, domainOf } from '@main/accounts/cookies/auth-cookie';
import { sessionManager } from '@main/accounts/session-manager';
import { log } from '@main/shared/logger';
import type { Cookie } from 'electron';
import { isInstallationHost } from './hosts';

const WAIT_LIMIT_MS = 600_000;
const COMPONENT = 'AccountBootstrap';

/** Ends the wait of an account id, with the host that it is signed in on or with none. */
const waits = new Map<string, (host: string | null) => void>();

/** The host of the site that the account's partition gets signed in on; null when none came. */
export function waitForInstallationSession(
  accountUuid: string,
  timeoutMs = WAIT_LIMIT_MS,
): Promise<string | null> {
  cancelWaitForInstallationSession(accountUuid);
  const { cookies } = sessionManager.getAccountSession(accountUuid);

  return new Promise((resolve) => {
    const timer = setTimeout(() => {
      log('WARN', COMPONENT, 'Timed out waiting for an installation session', { accountUuid });
      end(null);
    }, timeoutMs);
    timer.unref();

    function end(host: string | null): void {
      if (waits.get(accountUuid) !== end) return;
      waits.delete(accountUuid);
      clearTimeout(timer);
      cookies.off('changed', onChange);
      resolve(host);
    }

    function onChange(_event: unknown, cookie: Cookie, cause: string, removed: boolean): void {
      if (removed || cookie.name !== AUTH_COOKIE) return;
      const host = domainOf(cookie);
      if (isInstallationHost(host)) {
        log('INFO', COMPONENT, 'Installation session established', { accountUuid, host });
        end(host);
      } else {
        const message = 'lv-auth observed for a non-installation domain';
        log('INFO', COMPONENT, message, { accountUuid, domain: cookie.domain, cause });
      }
    }

    waits.set(accountUuid, end);
    cookies.on('changed', onChange);
    void cookies.get({ name: AUTH_COOKIE }).then(
      (held) => {
        const host = held.map(domainOf).find(isInstallationHost);
        if (host) end(host);
      },
      () => {},
    );
  });
}

/** For a session that shows in where the sign-in led, not in a new cookie. */
export function completeWaitForInstallationSession(accountUuid: string, host: string): void {
  const end = waits.get(accountUuid);
  if (!end || !host) return;
  const message = 'Installation session confirmed from the hand-off';
  log('INFO', COMPONENT, message, { accountUuid, host });
  end(host);
}

export function cancelWaitForInstallationSession(accountUuid: string): void {
  waits.get(accountUuid)?.(null);
}

/** Whether the partition's session cookies are sent to the host. */
export async function sessionAuthenticatesHost(
  accountUuid: string,
  host: string,
): Promise<boolean> {
  if (!host) return false;
  try {
    const { cookies } = sessionManager.getAccountSession(accountUuid);
    const held = await cookies.get({ name: AUTH_COOKIE });
    return held.some((cookie) => isSentTo(cookie, host));
  } catch {
    return false;
  }
}

function isSentTo(cookie: Cookie, host: string): boolean {
  const domain = domainOf(cookie);
  return domain === host || (!cookie.hostOnly && host.endsWith(`.${domain}`));
}
