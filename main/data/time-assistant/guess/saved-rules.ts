import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';

import type { GuessRule } from '@common/time-assistant/records/rules';
import { normaliseRule, RULE_LIMITS } from '@common/time-assistant/rules/rule';
import { validateRule } from '@common/time-assistant/rules/validate-rule';

/** The rules that a page hands over to be saved. Throws what is wrong with the first bad one. */
export function checkRules(rules: unknown, accountUuid: string): GuessRule[] {
  if (!accountUuid) throw new Error('No account to save the rules for.');
  if (!Array.isArray(rules)) throw new Error('Rules must be a list.');
  if (rules.length > RULE_LIMITS.rulesPerAccount) {
    throw new Error(`An account can have up to ${RULE_LIMITS.rulesPerAccount} rules.`);
  }
  return rules.map((given: unknown, index) => {
    const rule = normaliseRule(given, accountUuid);
    const problems = rule ? validateRule(rule) : { pattern: 'Not a rule.' };
    const problem = problems.pattern ?? problems.target ?? problems.schedule;
    if (!rule || problem) throw new Error(`Rule ${index + 1}: ${problem}`);
    return rule;
  });
}

interface StoredRules {
  /** What the account's list was. */
  former: readonly GuessRule[];
  others: readonly GuessRule[];
  now: number;
}

/** Gives each rule an id of its own and its times; an unchanged rule keeps both. */
export function takeUpRules(
  rules: readonly GuessRule[],
  { former, others, now }: StoredRules,
): GuessRule[] {
  const taken = new Set(others.map(({ id }) => id));
  return rules.map((rule) => {
    const id = rule.id && !taken.has(rule.id) ? rule.id : `rule-${randomUUID()}`;
    taken.add(id);
    const stored = former.find((other) => other.id === id);
    const createdAt = stored ? stored.createdAt : now;
    const updatedAt = stored?.updatedAt ?? now;
    const unchanged = { ...rule, id, createdAt, updatedAt };
    return stored && isDeepStrictEqual(unchanged, { ...stored, updatedAt })
      ? unchanged
      : { ...unchanged, updatedAt: now };
  });
}
