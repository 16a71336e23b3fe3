import type { Session } from 'electron';
import { needsRememberMe, withRememberMe } from '@common/sign-in/remember-me';
import { apiCache } from './requests/api-cache';
import { isRead } from './requests/cache-rules';
import { addRequestHook, type RequestHook } from './request-hooks';
import { withoutRestrictiveHeaders } from './response-headers';
import { logSession } from './session-log';
import { getAgents } from './user-agent';

/** Makes a fresh partition one of an account: its user agent and what it does with requests. */
export function configureAccountSession(session: Session, accountUuid: string): void {
  session.setUserAgent(getAgents().tagged);

  addRequestHook(session, 'onHeadersReceived', {
    filter: {
      urls: ['<all_urls>'],
      types: ['mainFrame', 'subFrame', 'object', 'script', 'xhr', 'ping'],
    },
    run({ method, url, responseHeaders }) {
      // The site's own pages write too.
      if (method && !isRead(method)) apiCache.noteWrite(accountUuid, url);
      return withoutRestrictiveHeaders(responseHeaders);
    },
  });
  addRequestHook(session, 'onBeforeRequest', rememberMeHook);
}

/** The hand-over from a sign-in to its site carries the flag that makes the session last. */
const rememberMeHook: RequestHook<'onBeforeRequest'> = {
  filter: { urls: ['*://*/*launchpad/tokenauth*'], types: ['mainFrame'] },
  run({ url, method }) {
    if (method !== 'GET' || !needsRememberMe(url)) return {};
    const { host, pathname, searchParams } = new URL(url);
    const rememberMe = searchParams.has('rememberMe') ? 'another value' : 'absent';
    logSession('INFO', 'Sign-in set to remember me', { host, path: pathname, rememberMe });
    return { redirectURL: withRememberMe(url) };
  },
};
