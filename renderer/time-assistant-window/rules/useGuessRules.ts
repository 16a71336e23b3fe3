import type { GuessRule, RulePreview } from '@common/time-assistant/records/rules';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';
import { ref, shallowRef } from 'vue';
import type { RuleDraft } from '../shared/records';

/** Goes up whenever rules were saved. */
const rulesVersion = ref(0);
const rulesOpen = ref(false);
/** The rule that the manager opens its editor on. */
const rulesPrefill = shallowRef<RuleDraft | null>(null);

function openNewRule(prefill: RuleDraft | null = null): void {
  rulesPrefill.value = prefill;
  rulesOpen.value = true;
}

async function loadRules(accountUuid: string | null): Promise<GuessRule[]> {
  const load = pageBridge().getTimeAssistantRules;
  return (accountUuid && load && (await load(accountUuid))) || [];
}

/** Answers the list as it was stored. */
async function saveRules(
  accountUuid: string | null,
  rules: readonly GuessRule[],
): Promise<GuessRule[]> {
  const save = pageBridge().saveTimeAssistantRules;
  if (!accountUuid || !save) throw new Error('Rules are not available.');
  const saved = await save(accountUuid, toPlain([...rules]));
  rulesVersion.value += 1;
  return saved ?? [];
}

/** What each rule would match on a day; empty when that can't be told. */
async function previewRules(
  date: string,
  accountUuid: string | null,
  rules: readonly GuessRule[],
): Promise<RulePreview[]> {
  const preview = pageBridge().previewTimeAssistantRules;
  if (!date || !accountUuid || !preview) return [];
  return preview(date, accountUuid, toPlain([...rules])).catch(() => []);
}

/** The page's project rules: one state for the manager and for everybody who fills in projects. */
export function useGuessRules() {
  return { rulesVersion, rulesOpen, rulesPrefill, openNewRule, loadRules, saveRules, previewRules };
}
