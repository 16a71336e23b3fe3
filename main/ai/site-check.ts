import type { AccountRecord } from '@common/accounts/records';
import {
  SITE_ACCOUNT_PATH,
  SITE_FEATURES_PATH,
  siteAIDecision,
  type SiteAIVerdict,
} from '@common/ai/site-decision';
import { ME_PATH } from '@common/service/me-json';
import { performRequest } from '@main/accounts/requests/perform-request';
import { sessionManager } from '@main/accounts/session-manager';
import { log } from '@main/shared/logger';

const READ_TIMEOUT_MS = 10_000;

interface SiteReply {
  status: number;
  /** Null when it could not be read, for the reason beside it. */
  body: unknown;
  failure: 'network' | 'http' | 'unparseable' | null;
}

/** The site that an account's AI is asked at; null for one without an address. */
export function apiRootOf(account: AccountRecord | null): string | null {
  const root: unknown = account?.account?.installation?.apiEndPoint;
  if (typeof root !== 'string' || !/^https?:\/\//i.test(root)) return null;
  return root.endsWith('/') ? root : `${root}/`;
}

/** Asks a site whether its user may write with AI. */
export async function askSite(accountRecord: AccountRecord, root: string): Promise<SiteAIVerdict> {
  const accountUuid = accountRecord.uuid;
  const bearer = await legacyTokenOf(accountRecord, root);
  const read = (path: string) => readSite({ accountUuid, url: `${root}${path}`, bearer });
  const [account, me, features] = await Promise.all(
    [SITE_ACCOUNT_PATH, ME_PATH, SITE_FEATURES_PATH].map(read),
  );
  if (account?.status === 401 || account?.failure === 'unparseable') {
    const { status, failure } = account;
    const data = { accountUuid, status, failure };
    log('WARN', 'AI', 'Site AI check could not read account.json', data);
  }
  const verdict = siteAIDecision({
    account: account?.body,
    me: me?.body,
    features: features?.body,
    now: Date.now(),
  });
  const statuses = { account: account?.status, me: me?.status, features: features?.status };
  log('INFO', 'AI', 'Site AI check', { accountUuid, ...verdict, statuses });
  return verdict;
}

/** Of an older version's account, whose session has no cookie yet. */
async function legacyTokenOf({ uuid, account }: AccountRecord, root: string) {
  const token: unknown = account.access_token;
  if (typeof token !== 'string' || !token) return null;
  return (await sessionManager.hasSessionCookie(uuid, new URL(root).hostname)) ? null : token;
}

async function readSite(request: {
  accountUuid: string;
  url: string;
  bearer: string | null;
}): Promise<SiteReply> {
  const { status, body } = await performRequest({
    ...request,
    method: 'GET',
    headers: { 'LV-Timer': 'true' },
    timeoutMs: READ_TIMEOUT_MS,
  });
  if (status === 0) return { status, body: null, failure: 'network' };
  if (status < 200 || status > 299) return { status, body: null, failure: 'http' };
  try {
    return { status, body: JSON.parse(body), failure: null };
  } catch {
    return { status, body: null, failure: 'unparseable' };
  }
}
