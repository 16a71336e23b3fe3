import { messageOf } from '@common/errors/message-of';
import type { GuessRule } from '@common/time-assistant/records/rules';
import { normaliseRule } from '@common/time-assistant/rules/rule';
import { findRuleConflicts } from '@common/time-assistant/rules/rule-conflicts';
import { validateRule } from '@common/time-assistant/rules/validate-rule';
import { createLatestOnly } from '@shared/page/latest-only';
import { computed, ref, shallowRef } from 'vue';
import type { RuleProposal, RuleTarget } from '../shared/records';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { useDayAccount } from '../store/useDayAccount';
import { newRuleSentences } from './rule-texts';
import { useGuessRules } from './useGuessRules';
import { useRulePreview } from './useRulePreview';

/** A rule that is being made beside a log. */
interface NewRule extends Pick<RuleProposal, 'field' | 'pattern'> {
  /** The place of the window that it began with; null for a calendar entry. */
  source: number | null;
}

/** Makes a rule for what is being logged, and adds it to the account's. */
export function useInlineRule(target: () => RuleTarget | null) {
  const store = useTimeAssistantStore();
  const account = useDayAccount();
  const { loadRules, saveRules } = useGuessRules();

  const draft = ref<NewRule | null>(null);
  /** Tells one new rule from the next. */
  const draftCount = ref(0);
  const storedRules = shallowRef<readonly GuessRule[]>([]);
  const loads = createLatestOnly();
  const isSaving = ref(false);
  const isSaved = ref(false);
  const saveError = ref('');

  /** At the end of the account's rules. */
  const rule = computed(() => {
    const wanted = draft.value && { ...draft.value, matchType: 'contains', target: target() };
    return normaliseRule(wanted, account.value?.uuid);
  });
  const problem = computed(() => {
    if (!rule.value) return null;
    const { pattern, target: targetProblem } = validateRule(rule.value);
    return pattern ?? targetProblem ?? null;
  });
  const rules = computed(() => [...storedRules.value, ...(rule.value ? [rule.value] : [])]);
  const preview = useRulePreview(() =>
    rule.value && !problem.value
      ? {
          accountUuid: rule.value.accountUuid,
          date: store.selectedDate,
          rules: rules.value,
          index: storedRules.value.length,
        }
      : null,
  );
  const canSave = computed(() => rule.value !== null && !problem.value && !isSaving.value);

  const summary = computed(() => {
    const index = storedRules.value.length;
    const conflict = findRuleConflicts(rules.value).find((found) => found.index === index);
    return [
      ...newRuleSentences(preview.value, store.isToday ? 'today' : 'on this day'),
      ...(conflict ? [conflict.message] : []),
      'It goes at the end of your rules.',
    ].join(' ');
  });

  function forget(): void {
    draft.value = null;
    isSaved.value = false;
    saveError.value = '';
  }

  async function start(next: NewRule): Promise<void> {
    forget();
    draft.value = next;
    draftCount.value += 1;
    storedRules.value = [];
    const isLatest = loads.start();
    const loaded = await loadRules(account.value?.uuid ?? null).catch(() => []);
    if (isLatest()) storedRules.value = loaded;
  }

  async function save(): Promise<void> {
    const saved = rule.value;
    if (!saved || !canSave.value) return;
    const { accountUuid } = saved;
    const began = draft.value;
    isSaving.value = true;
    saveError.value = '';
    try {
      // Somebody may have changed them since this one was begun.
      await saveRules(accountUuid, [...(await loadRules(accountUuid)), saved]);
      if (draft.value !== began) return;
      draft.value = null;
      isSaved.value = true;
    } catch (error) {
      if (draft.value === began)
        saveError.value = messageOf(error) || 'The rule could not be saved.';
    } finally {
      isSaving.value = false;
    }
  }

  return {
    draft,
    draftCount,
    problem,
    summary,
    canSave,
    isSaving,
    isSaved,
    saveError,
    start,
    save,
    /** Without a word of what was made before. */
    forget,
  };
}

export type InlineRule = ReturnType<typeof useInlineRule>;
