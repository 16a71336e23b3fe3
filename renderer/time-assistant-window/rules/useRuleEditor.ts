import type { GuessRule, RuleMatchType } from '@common/time-assistant/records/rules';
import { normalisePattern, normaliseRule, splitWords } from '@common/time-assistant/rules/rule';
import { findRuleConflicts } from '@common/time-assistant/rules/rule-conflicts';
import { ruleDisplayName } from '@common/time-assistant/rules/rule-texts';
import { validateRule } from '@common/time-assistant/rules/validate-rule';
import { toPlain } from '@shared/page/to-plain';
import { computed, ref } from 'vue';
import { ruleTargetOf } from '../ai/rule-proposals';
import type { RuleDraft } from '../shared/records';
import { useTargetChoice } from '../shared/useTargetChoice';
import { convertPattern, withWords } from './pattern-forms';
import type { AccountRules } from './useAccountRules';
import { useRulePreview } from './useRulePreview';

interface EditorContext {
  isOpen: boolean;
  accountUuid: string | null;
  date: string;
}

const emptyRule = (): GuessRule => ({
  id: null,
  accountUuid: '',
  name: '',
  enabled: true,
  field: 'title',
  matchType: 'contains',
  pattern: '',
  target: { projectId: null, projectName: null, taskId: null, taskName: null },
  schedule: { days: [], from: '', to: '' },
  createdAt: null,
  updatedAt: null,
});

/** One rule of the list while it is edited, or a new one for its end. */
export function useRuleEditor(list: AccountRules, context: () => EditorContext) {
  /** Null in the list. Its target is that of `choice`. */
  const draft = ref<GuessRule | null>(null);
  /** Of the rule that is edited; null for a new one. */
  const place = ref<number | null>(null);
  /** What stands in the field for more words: it counts before it is one. */
  const typedWord = ref('');
  /** The words that gave way to the first of them, should the person change their mind. */
  let setAside = '';
  const choice = useTargetChoice({ isOpen: () => context().isOpen && draft.value !== null });

  function open(rule: GuessRule, at: number | null): void {
    draft.value = rule;
    place.value = at;
    typedWord.value = '';
    setAside = '';
    list.saveError.value = '';
    choice.start(rule.target);
  }

  function startNew(prefill: RuleDraft | null = null): void {
    const rule = emptyRule();
    open(toPlain({ ...rule, ...prefill, target: { ...rule.target, ...prefill?.target } }), null);
  }

  function edit(at: number): void {
    const rule = list.rules.value[at];
    if (rule) open(toPlain(rule), at);
  }

  function close(): void {
    draft.value = null;
    list.saveError.value = '';
  }

  /** The rule as it would be stored. */
  const rule = computed(() => {
    if (!draft.value) return null;
    const { matchType, pattern } = draft.value;
    const isList = matchType === 'containsAny';
    const written = isList ? withWords(pattern, typedWord.value) : pattern;
    const target = ruleTargetOf(choice);
    const stored = normaliseRule({ ...draft.value, target }, context().accountUuid);
    // Not cut to its greatest length: somebody has to decide what goes.
    return stored && { ...stored, pattern: normalisePattern(matchType, written) };
  });
  const problems = computed(() => (rule.value ? validateRule(rule.value) : {}));
  const index = computed(() => place.value ?? list.rules.value.length);
  const rules = computed(() => {
    const own = rule.value;
    return own ? list.rules.value.toSpliced(index.value, 1, own) : list.rules.value;
  });

  const conflicts = computed(() => {
    if (!rule.value) return [];
    const messages = findRuleConflicts(rules.value).flatMap(
      ({ index: found, otherIndex, message }) => {
        if (found === index.value) return [message];
        const later = otherIndex === index.value && rules.value[found];
        return later ? [`${ruleDisplayName(later)} below repeats or is hidden by this rule.`] : [];
      },
    );
    // Two rules can have the same name.
    return [...new Set(messages)];
  });

  const preview = useRulePreview(() => {
    const { date, accountUuid } = context();
    const isReady = accountUuid && rule.value && !problems.value.pattern && !list.isLoading.value;
    return isReady ? { accountUuid, date, rules: rules.value, index: index.value } : null;
  });

  const canSave = computed(
    () =>
      rule.value !== null &&
      Object.keys(problems.value).length === 0 &&
      !list.isSaving.value &&
      !list.isLoading.value &&
      !list.loadError.value,
  );

  function addTyped(): void {
    if (!draft.value) return;
    draft.value.pattern = withWords(draft.value.pattern, typedWord.value);
    typedWord.value = '';
  }

  function changeMatchType(next: RuleMatchType): void {
    if (!draft.value || draft.value.matchType === next) return;
    if (draft.value.matchType === 'containsAny') addTyped();
    const { matchType, pattern } = draft.value;
    const isUntouched = matchType === 'contains' && splitWords(setAside)[0] === pattern.trim();
    const isBack = next === 'containsAny' && setAside !== '' && isUntouched;
    draft.value.pattern = isBack ? setAside : convertPattern(draft.value, next);
    draft.value.matchType = next;
    if (next === 'containsAny') setAside = '';
    else if (next === 'contains' && matchType === 'containsAny') setAside = pattern;
  }

  async function save(): Promise<void> {
    if (canSave.value && (await list.save(rules.value))) close();
  }

  return {
    draft,
    place,
    typedWord,
    choice,
    rule,
    problems,
    conflicts,
    preview,
    canSave,
    startNew,
    edit,
    close,
    addTyped,
    changeMatchType,
    save,
  };
}

export type RuleEditor = ReturnType<typeof useRuleEditor>;
