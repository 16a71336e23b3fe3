import { parseJson } from '@common/values/parse-json';
import { AUTH_COOKIE, addressOf, domainOf } from '@main/accounts/cookies/auth-cookie';
import { send } from '@main/accounts/requests/send';
import { sessionManager } from '@main/accounts/session-manager';
import { app } from 'electron';
import { resolveBrowserSignInConfig, type BrowserSignInConfig } from './config';

/** In memory only: the exchange of a code leaves nothing behind. */
const EXCHANGE_PARTITION = 'lv-browser-sign-in-exchange';
const EXCHANGE_TIMEOUT_MS = 30_000;

export function getConfig(): BrowserSignInConfig {
  return resolveBrowserSignInConfig({ isPackaged: app.isPackaged, environment: process.env });
}

export interface JsonAnswer {
  statusCode: number;
  /** Null when the body is no JSON. */
  json: unknown;
}

/** Rejects when no whole answer came. */
export async function postJson({ url, body }: { url: string; body: string }): Promise<JsonAnswer> {
  const outcome = await send({
    url,
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Accept: 'application/json' },
    body: Buffer.from(body),
    partition: EXCHANGE_PARTITION,
    withCookies: false,
    redirect: 'refuse',
    timeoutMs: EXCHANGE_TIMEOUT_MS,
  });
  switch (outcome.kind) {
    case 'answered':
      return {
        statusCode: outcome.answer.status,
        json: parseJson(outcome.answer.body.toString('utf8')),
      };
    case 'unsent':
    case 'failed':
      throw new Error(outcome.message);
    case 'timed-out':
      throw new Error('timed out');
    case 'cut':
      throw new Error('response aborted');
    default:
      throw new Error(outcome.kind);
  }
}

/** Ends a session that must not stay: the whole partition, or only what signs in on the host. */
export async function discardSession(
  accountUuid: string,
  host: string,
  all: boolean,
): Promise<void> {
  if (all) {
    const isGone = await sessionManager.destroyAccountSession(accountUuid);
    if (!isGone) throw new Error('The session could not be cleared');
    return;
  }
  const { cookies } = sessionManager.getAccountSession(accountUuid);
  for (const cookie of await cookies.get({ name: AUTH_COOKIE })) {
    if (domainOf(cookie) === host) await cookies.remove(addressOf(cookie), cookie.name);
  }
}
