import type { GuessRule } from '../records/rules';

/** What one rule may spend on matching in one run, and all together before patterns stop. */
export const RULE_TIME_BUDGET_MS = 50;
export const RULES_TIME_BUDGET_MS = 200;

export interface RuleBudget {
  spentMs: number;
  total: { spentMs: number };
}

export const newBudget = (total = { spentMs: 0 }): RuleBudget => ({ spentMs: 0, total });

export function isOverBudget({ matchType }: GuessRule, { spentMs, total }: RuleBudget): boolean {
  return (
    spentMs > RULE_TIME_BUDGET_MS || (matchType === 'regex' && total.spentMs > RULES_TIME_BUDGET_MS)
  );
}

/** Counts the time of a search against the rule's budget and the one of all. */
export function timed<Result>(budget: RuleBudget, search: () => Result): Result {
  const start = performance.now();
  const result = search();
  const spentMs = performance.now() - start;
  budget.spentMs += spentMs;
  budget.total.spentMs += spentMs;
  return result;
}
