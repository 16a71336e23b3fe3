import type { AccountSite } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { ACCOUNT_PATH } from '@common/service/account-json';
import { ME_PATH } from '@common/service/me-json';
import { send } from '@main/accounts/requests/send';
import { sessionManager } from '@main/accounts/session-manager';
import { log } from '@main/shared/logger';
import { setTimeout as pause } from 'node:timers/promises';
import { PageReader } from './page-reader';
import { readAccountSite } from './site-replies';

const REQUEST_TIMEOUT_MS = 20_000;
const RETRY_DELAY_MS = 750;

/** Asks with the account's session cookies. Rejects unless a good answer holds JSON. */
async function getJson(accountUuid: string, url: string): Promise<unknown> {
  const outcome = await send({
    url,
    session: sessionManager.getAccountSession(accountUuid),
    withCookies: true,
    headers: { Accept: 'application/json', 'LV-Timer': 'true' },
    timeoutMs: REQUEST_TIMEOUT_MS,
  });
  switch (outcome.kind) {
    case 'answered':
      break;
    case 'timed-out':
      throw new Error(`${url} timed out after ${REQUEST_TIMEOUT_MS}ms`);
    case 'unsent':
    case 'failed':
      throw new Error(outcome.message);
    default:
      throw new Error(`${url} response aborted`);
  }
  const { status, body } = outcome.answer;
  if (status < 200 || status > 299) throw new Error(`${url} returned ${status}`);
  try {
    return JSON.parse(body.toString('utf8'));
  } catch (error) {
    throw new Error(`${url} returned unparseable JSON: ${messageOf(error)}`, { cause: error });
  }
}

/** Builds the site part of an account record from a partition that is signed in. */
export async function buildAccountRecord(
  accountUuid: string,
  host: string,
  options: { baseUrl?: string } = {},
): Promise<AccountSite> {
  const baseUrl = (options.baseUrl ?? `https://${host}`).replace(/\/$/, '');
  const pages = new PageReader(accountUuid);

  /** Some sites let a request through only once a page has passed their checks. */
  async function read(url: string): Promise<unknown> {
    try {
      return await getJson(accountUuid, url);
    } catch (error) {
      const data = { url, error: messageOf(error) };
      log('WARN', 'AccountBootstrap', 'API call failed, retrying', data);
    }
    await pause(RETRY_DELAY_MS);
    try {
      return await getJson(accountUuid, url);
    } catch (error) {
      const data = { url, error: messageOf(error) };
      const message = 'API call failed twice, retrying through a hidden window';
      log('WARN', 'AccountBootstrap', message, data);
    }
    return pages.readJson(url);
  }

  try {
    const me = await read(`${baseUrl}/${ME_PATH}`);
    const account = await read(`${baseUrl}/${ACCOUNT_PATH}`);
    return readAccountSite({ me, account }, { host, baseUrl });
  } finally {
    pages.close();
  }
}
