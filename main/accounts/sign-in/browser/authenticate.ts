import { AUTH_COOKIE } from '@main/accounts/cookies/auth-cookie';
import { sessionManager } from '@main/accounts/session-manager';
import type { Cookie, Event, WebContentsWillRedirectEventParams } from 'electron';
import { openHiddenWindow } from '../hidden-window';
import { classifyAuthenticateRedirect, type AuthenticateOutcome } from './addresses';

const AUTHENTICATE_TIMEOUT_MS = 30_000;
/** The cookie may be stored a moment after the redirect that follows it. */
const COOKIE_GRACE_MS = 3_000;
const ABORTED = -3;

const failed = (error: string): AuthenticateOutcome => ({ result: 'failed', error });

/** The site's own session cookie, as against one for its whole domain. */
function isHostOnlyAuthCookieFor(
  { name, domain, hostOnly }: Pick<Cookie, 'name' | 'domain' | 'hostOnly'>,
  host: string,
): boolean {
  return name === AUTH_COOKIE && hostOnly === true && domain === host;
}

/** Turns an access token into a session: the site sets its cookie for a page that nobody sees. */
export function authenticate(options: {
  accountUuid: string;
  installationUrl: string;
  authenticateUrl: string;
}): Promise<AuthenticateOutcome> {
  const { accountUuid, installationUrl, authenticateUrl } = options;
  const host = new URL(installationUrl).hostname;
  const { cookies } = sessionManager.getAccountSession(accountUuid);
  const window = openHiddenWindow(accountUuid);
  const page = window.webContents;

  return new Promise((resolve) => {
    let hasArrived = false;
    let isFresh = false;
    let timer = setTimeout(() => end(failed('timeout')), AUTHENTICATE_TIMEOUT_MS);

    function end(outcome: AuthenticateOutcome): void {
      clearTimeout(timer);
      cookies.off('changed', noteCookie);
      resolve(outcome);
      // Not at once: a page must not go while it tells of its own navigation.
      setImmediate(() => {
        if (!window.isDestroyed()) window.destroy();
      });
    }

    function noteCookie(_event: unknown, cookie: Cookie, _cause: string, removed: boolean): void {
      if (removed || !isHostOnlyAuthCookieFor(cookie, host)) return;
      isFresh = true;
      if (hasArrived) void confirm();
    }

    async function confirm(): Promise<void> {
      const held = await cookies.get({ name: AUTH_COOKIE }).catch(() => []);
      const isSignedIn = held.some((cookie) => isHostOnlyAuthCookieFor(cookie, host));
      end(isSignedIn ? { result: 'signed-in', error: null } : failed('no-fresh-session-cookie'));
    }

    function follow(event: Event<WebContentsWillRedirectEventParams>): void {
      if (!event.isMainFrame) return;
      const outcome = classifyAuthenticateRedirect(event.url, installationUrl);
      if (outcome.result === 'unrelated') return;
      event.preventDefault();
      if (outcome.result !== 'signed-in') {
        end(outcome);
      } else if (!hasArrived) {
        hasArrived = true;
        clearTimeout(timer);
        timer = setTimeout(() => end(failed('no-fresh-session-cookie')), COOKIE_GRACE_MS);
        if (isFresh) void confirm();
      }
    }

    cookies.on('changed', noteCookie);
    page.on('will-redirect', follow);
    page.on('will-navigate', follow);
    page.on('render-process-gone', () => end(failed('renderer-gone')));
    page.on('did-fail-load', (_event, code, description, _url, isMainFrame) => {
      if (isMainFrame && code !== ABORTED) end(failed(description));
    });
    window.on('closed', () => end(failed('closed')));
    // Its failures are told by the events above.
    page.loadURL(authenticateUrl).catch(() => {});
  });
}
