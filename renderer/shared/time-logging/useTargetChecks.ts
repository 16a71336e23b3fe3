import { checkLogTargets, noTargetProblems } from '@common/time-logging/check-log-targets';
import type { LogTarget, TargetCheckResult } from '@common/time-logging/records';
import { isBlocking, problemFromError } from '@common/time-logging/target-problems';
import { useAccountStore } from '@shared/accounts/account-store';
import { advise, readQuietly } from './advise';

/** Whether tasks and projects can take time. Never fails, and answers within its time limit. */
async function checkTargets(targets: readonly LogTarget[]): Promise<TargetCheckResult> {
  const nothing = noTargetProblems(targets);
  const account = useAccountStore().currentAccount;
  if (!account?.account.installation.apiEndPoint) return nothing;
  return advise(account, {
    component: 'LogTarget',
    foundMessage: 'Problems found before logging',
    nothing,
    async ask() {
      const result = await checkLogTargets(targets, readQuietly);
      const skippedBy = result.checked ? undefined : result.lookup?.error;
      return { result, findings: result.problems, skippedBy };
    },
  });
}

export function useTargetChecks() {
  return { checkTargets, problemFromError, isBlocking };
}
