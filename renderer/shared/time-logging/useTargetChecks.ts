import { checkLogTargets, noTargetProblems } from '@common/time-logging/check-log-targets';
import type { TargetIds, TargetCheckResult } from '@common/time-logging/records';
import { isBlocking, problemFromError } from '@common/time-logging/target-problems';
import { advise, type CheckOptions } from './advise';

/** Whether tasks and projects can take time. Never fails, and answers within its time limit. */
async function checkTargets(
  targets: readonly TargetIds[],
  options: CheckOptions = {},
): Promise<TargetCheckResult> {
  return advise(options, {
    component: 'LogTarget',
    foundMessage: 'Problems found before logging',
    nothing: noTargetProblems(targets),
    async ask(read) {
      const result = await checkLogTargets(targets, read);
      const skippedBy = result.checked ? undefined : result.lookup?.error;
      return { result, findings: result.problems, skippedBy };
    },
  });
}

export function useTargetChecks() {
  return { checkTargets, problemFromError, isBlocking };
}
