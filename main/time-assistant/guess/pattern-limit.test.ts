import { normaliseRule } from '@common/time-assistant/rules/rule';
import type { RuleSession } from '@common/time-assistant/rules/rule-matching';
import { expect, it, vi } from 'vitest';

import { limitedPatternTest } from './pattern-limit';

// A busy machine can need the usual 50 ms for itself.
vi.mock('@common/time-assistant/rules/rule-budget', async (original) => ({
  ...(await original<object>()),
  RULE_TIME_BUDGET_MS: 500,
  RULES_TIME_BUDGET_MS: 2000,
}));

const session = (windowTitle: string): RuleSession => {
  const span = { startTime: 0, endTime: 60_000, duration: 60_000 };
  return { ...span, windowTitle, appName: 'Editor', urlBucket: null };
};

it('stops the patterns that take for ever, and them alone', () => {
  const slow = `${'a{0,9}'.repeat(7)}b`;
  const patterns = ['plan', slow, 'PLAN$', '((a|a))*c', 'a+'];
  const rules = patterns.flatMap(
    (pattern) => normaliseRule({ matchType: 'regex', pattern }, 'ada') ?? [],
  );
  const long = 'a'.repeat(300);
  const start = performance.now();
  const compile = limitedPatternTest(rules, [session('The plan'), session(long)]);
  expect(patterns.map((pattern) => compile(pattern)('The plan'))).toEqual([
    true,
    false,
    true,
    false,
    true,
  ]);
  expect(patterns.map((pattern) => compile(pattern)(long))).toEqual([
    false,
    null,
    false,
    null,
    true,
  ]);
  // Without the limit this is a matter of minutes.
  expect(performance.now() - start).toBeLessThan(5000);
});
