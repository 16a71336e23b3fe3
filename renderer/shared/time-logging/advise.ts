import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import type { ReadService } from '@common/time-logging/target-reads';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { useLogger } from '@shared/page/useLogger';

/** For whom a check is made. */
export interface CheckOptions {
  /**
   * Whose time is logged, whatever account the page shows meanwhile. Without it, the current one: what
   * is found for an account that the page has left is dropped.
   */
  account?: AccountRecord | null;
}

interface Check<Result> {
  /** In the page's log. */
  component: string;
  foundMessage: string;
  /** What the caller gets when nothing is known. */
  nothing: Result;
  ask(read: ReadService): Promise<{
    result: Result;
    /** One entry for each log that was looked at; null for those that may go. */
    findings: readonly (object | null)[];
    /** Why nothing could be checked. */
    skippedBy?: unknown;
  }>;
}

/**
 * Looks at the service before time is logged. A check only advises: whatever goes wrong with it, the
 * log goes ahead as if it had found nothing.
 */
export async function advise<Result>(
  { account: pinned }: CheckOptions,
  { component, foundMessage, nothing, ask }: Check<Result>,
): Promise<Result> {
  const { info, warn } = useLogger();
  const accounts = useAccountStore();
  const account = pinned ?? accounts.currentAccount;
  if (!account?.account.installation.apiEndPoint) return nothing;
  try {
    const { result, findings, skippedBy } = await ask(quietReaderFor(account));
    if (!pinned && accounts.currentAccount?.uuid !== account.uuid) {
      void warn(component, 'Account switched during the check; ignoring it');
      return nothing;
    }
    if (skippedBy) {
      const data = { error: messageOf(skippedBy) };
      void warn(component, 'Check skipped; logging without it', data);
    }
    const found = findings.filter(Boolean).length;
    if (found > 0) void info(component, foundMessage, { found, of: findings.length });
    return result;
  } catch (error) {
    void warn(component, 'Check failed; logging without it', { error: messageOf(error) });
    return nothing;
  }
}

/** A check's failures belong to the check, not on the page's console. */
function quietReaderFor(account: AccountRecord): ReadService {
  const client = apiClient.forAccount(account);
  return async <Answer>(path: string, query: Record<string, string>) =>
    (await client.get<Answer>(path, query, null, false)).response;
}
