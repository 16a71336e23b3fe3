import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { useLogger } from '@shared/page/useLogger';

interface Check<Result> {
  /** In the page's log. */
  component: string;
  foundMessage: string;
  /** What the caller gets when nothing is known. */
  nothing: Result;
  ask(account: AccountRecord): Promise<{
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
  account: AccountRecord,
  { component, foundMessage, nothing, ask }: Check<Result>,
): Promise<Result> {
  const { info, warn } = useLogger();
  const accounts = useAccountStore();
  try {
    const { result, findings, skippedBy } = await ask(account);
    if (accounts.currentAccount?.uuid !== account.uuid) {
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

/** Reads for the current account. Its failures belong to the check, not on the page's console. */
export async function readQuietly<Answer>(
  path: string,
  query: Record<string, string>,
): Promise<Answer | null> {
  const { response } = await apiClient.get<Answer>(path, query, null, false);
  return response;
}
