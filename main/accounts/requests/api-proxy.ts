import type { ApiReply, ApiRequest } from '@common/requests/records';
import { currentAccountId } from '@main/shared/account-ids';
import { log } from '@main/shared/logger';
import { AUTH_COOKIE } from '../cookies/auth-cookie';
import { errorData } from '../session-log';
import { sessionManager } from '../session-manager';
import { apiCache } from './api-cache';
import { noAnswer, performRequest } from './perform-request';
import { clampRequestTimeout } from './request-timeout';

/** Accounts whose cache follows their session cookie; false where it can't, so nothing is cached. */
const followsCookie = new Map<string, boolean>();
const warnedOfToken = new Set<string>();

/** Answers a page's request to the service. */
export async function answerApiRequest(asked: ApiRequest): Promise<ApiReply> {
  const request = { ...asked, accountUuid: ownerOf(asked) };
  const { accountUuid, url } = request;
  if (!url) return noAnswer('no url supplied');

  const method = (request.method ?? 'GET').toUpperCase();
  const timeoutMs = clampRequestTimeout(request.timeoutMs);
  const bearer = await legacyBearerFor(request);
  const sent: ApiRequest = { ...request, method, timeoutMs, bearer };
  const bypassesCache = method === 'GET' && accountUuid && !followSessionCookie(accountUuid);
  if (bypassesCache) return performRequest(sent);
  return apiCache.fetch(sent, () => performRequest(sent));
}

/**
 * Somebody who signs in anew can get another account id. A window that was open before still has the
 * former one, whose session may have ended.
 */
function ownerOf({ accountUuid }: ApiRequest): string | null {
  return accountUuid ? currentAccountId(accountUuid) : null;
}

/** The access token of an older version counts only while the account's session has no cookie. */
async function legacyBearerFor({
  accountUuid,
  url,
  bearer,
}: Pick<ApiRequest, 'accountUuid' | 'url' | 'bearer'>): Promise<string | null> {
  if (!bearer) return null;
  await sessionManager.takeOverLegacySession(accountUuid);
  const host = URL.canParse(url) ? new URL(url).hostname : null;
  if (await sessionManager.hasSessionCookie(accountUuid, host)) return null;
  const account = accountUuid ?? '';
  if (!warnedOfToken.has(account)) {
    warnedOfToken.add(account);
    const message = 'Falling back to the legacy access token — partition has no session';
    log('WARN', 'ApiProxy', message, { accountUuid, host });
  }
  return bearer;
}

/** Another session can see other things. Answers whether changes of it will be noticed. */
function followSessionCookie(accountUuid: string): boolean {
  const known = followsCookie.get(accountUuid);
  if (known !== undefined) return known;
  let follows = true;
  try {
    sessionManager.getAccountSession(accountUuid).cookies.on('changed', (_event, { name }) => {
      if (name === AUTH_COOKIE) apiCache.clearAccount(accountUuid);
    });
  } catch (error) {
    follows = false;
    const message = 'Could not watch the auth cookie; not caching for this account';
    const data = { accountUuid, error: error instanceof Error ? errorData(error) : error };
    log('WARN', 'ApiProxy', message, data);
  }
  followsCookie.set(accountUuid, follows);
  return follows;
}
