import type { GuessRule, RulePreview } from '../records/rules';
import type { SuggestedLog } from '../records/suggestions';
import { CALENDAR_FIELD } from './rule';
import { isOverBudget, newBudget } from './rule-budget';
import {
  compileRule,
  isEnough,
  ruleMatch,
  totalDuration,
  type PatternTest,
  type RuleSession,
} from './rule-matching';
import { validateRule } from './validate-rule';

interface PreviewQuestion {
  rules: readonly GuessRule[];
  suggestions: readonly SuggestedLog[];
  sessionsOf: (suggestion: SuggestedLog) => readonly RuleSession[];
  accountUuid: string | null;
  testPattern?: PatternTest;
}

/** What each rule would match, and decide, among a day's suggestions. */
export function previewRules({
  rules,
  suggestions,
  sessionsOf,
  accountUuid,
  testPattern,
}: PreviewQuestion): RulePreview[] {
  const total = { spentMs: 0 };
  const tried = rules.map((rule) => {
    const calendar = rule.field === CALENDAR_FIELD;
    const isRun = rule.accountUuid === accountUuid && !calendar;
    const error = validateRule(rule).pattern ?? null;
    return {
      rule,
      matcher: isRun ? compileRule(rule, testPattern) : null,
      budget: newBudget(total),
      preview: { matches: 0, wins: 0, error, slow: false, calendar },
    };
  });

  for (const suggestion of suggestions) {
    const sessions = suggestion.status === 'discarded' ? [] : sessionsOf(suggestion);
    const totalMs = totalDuration(sessions);
    if (totalMs <= 0) continue;
    let isDecided = false;
    for (const { rule, matcher, budget, preview } of tried) {
      if (!matcher) continue;
      preview.slow ||= isOverBudget(rule, budget);
      if (preview.slow) continue;
      if (!isEnough(ruleMatch(rule, matcher, sessions, budget).ms, totalMs)) continue;
      preview.matches += 1;
      if (isDecided || !rule.enabled || !rule.target.projectId) continue;
      preview.wins += 1;
      isDecided = true;
    }
  }
  return tried.map(({ preview, budget }) => ({
    ...preview,
    // Also when nothing came after the pattern that was stopped.
    slow: preview.slow || budget.spentMs === Infinity,
  }));
}
