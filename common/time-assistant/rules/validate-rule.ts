import type { GuessRule } from '../records/rules';
import { checkRegexSafety } from './regex-safety';
import { RULE_LIMITS } from './rule';

/** What is wrong with a rule, as its editor says it; a field that is fine is missing. */
export interface RuleProblems {
  pattern?: string;
  target?: string;
  schedule?: string;
}

export function validateRule(rule: GuessRule): RuleProblems {
  const pattern = patternProblem(rule);
  const schedule = scheduleProblem(rule.schedule);
  return {
    ...(pattern && { pattern }),
    ...(!rule.target.projectId && {
      target: 'Choose the project (and task, if any) this work is for.',
    }),
    ...(schedule && { schedule }),
  };
}

function patternProblem({ matchType, pattern }: GuessRule): string | null {
  const isList = matchType === 'containsAny';
  if (!pattern.trim()) {
    return isList ? 'Add at least one word to look for.' : 'Enter the text to look for.';
  }
  if (pattern.length > RULE_LIMITS.patternLength) {
    return isList
      ? `Keep the words under ${RULE_LIMITS.patternLength} characters in all.`
      : `Keep it under ${RULE_LIMITS.patternLength} characters.`;
  }
  const safety = matchType === 'regex' ? checkRegexSafety(pattern) : null;
  return safety?.ok === false ? safety.error : null;
}

function scheduleProblem({ from, to }: GuessRule['schedule']): string | null {
  if (!from !== !to) return 'Set both a start and an end time, or neither.';
  return from && from === to ? "The start and end time can't be the same." : null;
}
