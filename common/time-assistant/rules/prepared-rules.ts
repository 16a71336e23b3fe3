import type { GuessRule } from '../records/rules';
import { CALENDAR_FIELD } from './rule';
import { newBudget, type RuleBudget } from './rule-budget';
import { compileRule, type PatternTest, type TextTest } from './rule-matching';

export interface PreparedRule {
  rule: GuessRule;
  matcher: TextTest;
  budget: RuleBudget;
}

/** An account's usable rules, with the time that they have spent so far. */
export interface PreparedRules {
  prepared: true;
  calendar: boolean;
  accountUuid: string | null;
  entries: PreparedRule[];
}

/** An account's rules on recorded activity, ready for one run over a day. */
export const prepareRules = (
  rules: readonly GuessRule[],
  accountUuid: string | null,
  testPattern?: PatternTest,
): PreparedRules => prepare(rules, accountUuid, false, testPattern);

/** An account's rules on calendar entries. */
export const prepareCalendarRules = (
  rules: readonly GuessRule[],
  accountUuid: string | null,
  testPattern?: PatternTest,
): PreparedRules => prepare(rules, accountUuid, true, testPattern);

function prepare(
  rules: readonly GuessRule[],
  accountUuid: string | null,
  calendar: boolean,
  testPattern?: PatternTest,
): PreparedRules {
  const total = { spentMs: 0 };
  const entries = rules.flatMap((rule) => {
    const isUsable =
      rule.accountUuid === accountUuid &&
      rule.enabled &&
      rule.target.projectId &&
      (rule.field === CALENDAR_FIELD) === calendar;
    const matcher = isUsable ? compileRule(rule, testPattern) : null;
    return matcher ? [{ rule, matcher, budget: newBudget(total) }] : [];
  });
  return { prepared: true, calendar, accountUuid, entries };
}

export function withFreshBudgets(prepared: PreparedRules): PreparedRules {
  const total = { spentMs: 0 };
  const entries = prepared.entries.map((entry) => ({ ...entry, budget: newBudget(total) }));
  return { ...prepared, entries };
}
