import type { GuessRule, RulePreview } from '@common/time-assistant/records/rules';
import { createLatestOnly } from '@shared/page/latest-only';
import { onScopeDispose, shallowRef, watch, type ShallowRef } from 'vue';
import { useGuessRules } from './useGuessRules';

const PAUSE_MS = 250;

interface RuleInItsPlace {
  accountUuid: string;
  /** The day whose activity it is tried on. */
  date: string;
  /** All of the account's, since earlier ones win. */
  rules: readonly GuessRule[];
  /** Where the rule stands among them. */
  index: number;
}

/**
 * What a rule would match, asked for when nobody has changed it for a moment. An answer stays until
 * the next one is there, or there is no rule to try.
 */
export function useRulePreview(
  rule: () => RuleInItsPlace | null,
): Readonly<ShallowRef<RulePreview | null>> {
  const { previewRules } = useGuessRules();
  const preview = shallowRef<RulePreview | null>(null);
  const requests = createLatestOnly();
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function look({ date, accountUuid, rules, index }: RuleInItsPlace): Promise<void> {
    const isLatest = requests.start();
    const previews = await previewRules(date, accountUuid, rules);
    if (isLatest()) preview.value = previews[index] ?? null;
  }

  function stop(): void {
    clearTimeout(timer);
    requests.cancel();
  }

  watch(
    rule,
    (next) => {
      stop();
      if (next) timer = setTimeout(() => void look(next), PAUSE_MS);
      else preview.value = null;
    },
    { immediate: true },
  );
  onScopeDispose(stop);

  return preview;
}
