import type { AccountRecord, AccountSite } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import type { LogLevel } from '@common/logging/records';
import type { AppPromptOptions } from '@common/prompt/records';
import { mayStoreAccount } from '../confirm-move';
import { chooseAccountForSignIn, recordMatchesSignIn } from '../stored-account';
import {
  buildAuthenticateUrl,
  buildTokenRequestBody,
  TOKEN_PATH,
  type AuthenticateOutcome,
} from './addresses';
import type { BrowserSignInConfig } from './config';
import type { JsonAnswer } from './exchange';
import type { FailureCode } from './failures';
import { classifyTokenFailure, validateTokenResponse, type TokenAnswer } from './token-answer';

export interface ExchangeDependencies {
  postJson(request: { url: string; body: string }): Promise<JsonAnswer>;
  getAccounts(): Promise<AccountRecord[]>;
  newAccountUuid(): string;
  authenticate(options: {
    accountUuid: string;
    installationUrl: string;
    authenticateUrl: string;
  }): Promise<AuthenticateOutcome>;
  pruneDuplicateAuthCookies(accountUuid: string, host: string): Promise<unknown>;
  buildAccountRecord(accountUuid: string, host: string, baseUrl: string): Promise<AccountSite>;
  discardSession(accountUuid: string, host: string, all: boolean): Promise<void>;
  /** False when there is no window to take the account. */
  deliverAccount(delivery: AccountDelivery): Promise<boolean>;
  prompt(options: AppPromptOptions): Promise<number>;
  log(level: LogLevel, message: string, data?: unknown): void;
}

export interface AccountDelivery {
  accountUuid: string;
  account: AccountSite;
  isExistingAccount: boolean;
  installationUrl: string;
}

interface Exchange {
  config: BrowserSignInConfig;
  code: string;
  codeVerifier: string;
}

/** From the browser's code to an account with a session of its own. */
export async function completeSignIn(
  deps: ExchangeDependencies,
  exchange: Exchange,
): Promise<'signed-in' | 'declined' | FailureCode> {
  const answer = await requestToken(deps, exchange);
  if (typeof answer === 'string') return answer;

  const { installation, user } = answer;
  const { host, url: installationUrl } = installation;
  const ids = { installationId: installation.id, userId: user.id };
  const choice = chooseAccountForSignIn(await deps.getAccounts().catch(() => []), ids);
  const isExistingAccount = choice.kind === 'existing';
  const accountUuid = isExistingAccount ? choice.accountUuid : deps.newAccountUuid();
  const summary = { host, ...ids, account: choice.kind };
  deps.log('INFO', 'Browser sign-in: exchanged', summary);

  async function discard(all: boolean): Promise<void> {
    try {
      await deps.discardSession(accountUuid, host, all);
    } catch {
      deps.log('WARN', 'Browser sign-in: could not clear the new account session', { host });
    }
  }
  /** A failed sign-in leaves no new account behind, and an existing one as it was. */
  async function fail(code: FailureCode): Promise<FailureCode> {
    if (!isExistingAccount) await discard(true);
    return code;
  }

  const authenticateUrl = buildAuthenticateUrl(installationUrl, answer.token);
  const { result, error } = await deps
    .authenticate({ accountUuid, installationUrl, authenticateUrl })
    .catch((): AuthenticateOutcome => ({ result: 'failed', error: 'unknown' }));
  if (result !== 'signed-in') {
    deps.log('WARN', 'Browser sign-in: session not set', { host, result, error });
    return fail(result === 'refused' ? 'authenticate-refused' : 'authenticate-failed');
  }
  // The new session counts with or without its older namesake.
  await deps.pruneDuplicateAuthCookies(accountUuid, host).catch(() => {});

  let account: AccountSite;
  try {
    account = await deps.buildAccountRecord(accountUuid, host, installationUrl);
  } catch (reason) {
    const message = 'Browser sign-in: signed in but could not read the account';
    deps.log('WARN', message, { host, error: shortText(reason) });
    return fail('account-unreadable');
  }
  if (!recordMatchesSignIn(account, ids)) {
    deps.log('WARN', 'Browser sign-in: the site reports a different account', { host, ...ids });
    await discard(!isExistingAccount);
    return 'bad-installation';
  }
  if (!(await mayStoreAccount(account, deps))) {
    deps.log('INFO', 'Browser sign-in: the account stays where it is', summary);
    await discard(!isExistingAccount);
    return 'declined';
  }
  const delivery = { accountUuid, account, isExistingAccount, installationUrl };
  if (!(await deps.deliverAccount(delivery))) return fail('no-window');
  deps.log('INFO', 'Browser sign-in: account session ready', summary);
  return 'signed-in';
}

async function requestToken(
  { postJson, log }: ExchangeDependencies,
  { config, code, codeVerifier }: Exchange,
): Promise<TokenAnswer | FailureCode> {
  const { launchpadOrigin, clientId, allowHttp } = config;
  let reply: JsonAnswer;
  try {
    reply = await postJson({
      url: `${launchpadOrigin}${TOKEN_PATH}`,
      body: buildTokenRequestBody({ clientId, code, codeVerifier }),
    });
  } catch (reason) {
    const message = 'Browser sign-in: token exchange did not get an answer';
    log('WARN', message, { error: shortText(reason) });
    return 'network';
  }
  const { statusCode: status, json } = reply;
  if (status < 200 || status > 299) {
    const reason = classifyTokenFailure(status, json);
    log('WARN', 'Browser sign-in: token exchange refused', { status, reason });
    return reason;
  }
  const answer = validateTokenResponse(json, { allowHttp });
  if (answer.ok) return answer;
  log('WARN', 'Browser sign-in: token response rejected', { reason: answer.reason });
  return answer.reason;
}

export function shortText(reason: unknown): string {
  return messageOf(reason).slice(0, 200);
}
