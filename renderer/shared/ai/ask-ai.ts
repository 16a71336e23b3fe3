import type { AccountRecord } from '@common/accounts/records';
import { AIError } from '@common/ai/errors';
import {
  askBody,
  rewriteBody,
  type AIRequestBody,
  type RewriteOption,
} from '@common/ai/request-bodies';
import { runAIRequest, type AIGate, type AITransport } from '@common/ai/run-ai-request';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';

export interface AIRequestOptions {
  signal?: AbortSignal;
  timeoutMs?: number;
  /** An answer without any text is one, too. */
  mayBeEmpty?: boolean;
  /** The page's current account when absent. */
  account?: AccountRecord | null;
}

/** What the main process knows of an account's AI, and what it is told. */
export function createAIGate(accountUuid: string): AIGate {
  return {
    async state() {
      const { policy, enabled, accounts } = await window.desktop.aiGetState();
      return { policy, enabled, account: accounts[accountUuid] ?? null };
    },
    claimLimitCheck: async () => Boolean(await window.desktop.aiClaimLimitCheck(accountUuid)),
    report: (outcome) => window.desktop.aiReport({ ...outcome, accountUuid }),
  };
}

/** Sends a request for one account, also when the page changes to another meanwhile. */
export async function runAIRequestForAccount(
  makeBody: () => AIRequestBody,
  { account, ...options }: AIRequestOptions = {},
): Promise<string> {
  const body = makeBody();
  const client = clientFor(account ?? useAccountStore().currentAccount);
  const transport: AITransport = {
    post: (path, content, options) => client.post(path, { ...content }, options, false),
    get: (path) => client.get(path, undefined, { cache: 'reload' }, false),
  };
  const gate = createAIGate(client.account.uuid);
  return runAIRequest(body, { transport, gate, ...options });
}

export const askAI = (prompt: string, options?: AIRequestOptions): Promise<string> =>
  runAIRequestForAccount(() => askBody(prompt), options);

export const rewriteWithAI = (
  option: RewriteOption,
  text: string,
  options?: AIRequestOptions,
): Promise<string> => runAIRequestForAccount(() => rewriteBody(option, text), options);

function clientFor(account: AccountRecord | null) {
  try {
    return apiClient.forAccount(account);
  } catch (cause) {
    throw new AIError('failed', { cause });
  }
}
