import { targetKey } from '@common/service/ids';
import type { TargetIds, TargetProblem } from '@common/time-logging/records';
import { createLatestOnly } from '@shared/page/latest-only';
import { readonly, ref, watch } from 'vue';
import type { CheckOptions } from './advise';
import { useTargetChecks } from './useTargetChecks';

/** Watches whether what a form has chosen can take time. */
export function useLogTargetCheck(
  chosenTarget: () => TargetIds | null | undefined,
  options?: CheckOptions,
) {
  const { checkTargets, problemFromError, isBlocking } = useTargetChecks();
  const problem = ref<TargetProblem | null>(null);
  const checking = ref(false);
  const runs = createLatestOnly();
  let latestRun: Promise<void> = Promise.resolve();

  async function run(): Promise<void> {
    const isLatest = runs.start();
    const target = chosenTarget();
    problem.value = null;
    checking.value = Boolean(target && targetKey(target));
    if (!target || !checking.value) return;
    const { problems } = await checkTargets([target], options);
    if (!isLatest()) return;
    problem.value = problems[0] ?? null;
    checking.value = false;
  }

  function recheck(): Promise<void> {
    latestRun = run();
    return latestRun;
  }

  watch(() => targetKey(chosenTarget() ?? {}), recheck, { immediate: true });

  return {
    problem: readonly(problem),
    checking: readonly(checking),
    recheck,

    /** Waits for the check under way. */
    async settle(): Promise<TargetProblem | null> {
      await latestRun;
      return problem.value;
    },

    /**
     * Waits likewise. False when the target can't take time, and when it was only now found what else
     * speaks against it: the person has to see that before another press means yes.
     */
    async isAccepted(): Promise<boolean> {
      const isNews = checking.value;
      await latestRun;
      return !isBlocking(problem.value) && !(problem.value && isNews);
    },

    /** Shows why the service refused a log. False when its answer doesn't tell. */
    explainFailure(error: unknown, target: TargetIds): boolean {
      const refusal = problemFromError(error, target);
      if (refusal) problem.value = refusal;
      return refusal !== null;
    },
  };
}
