import type { GuessRule, RuleMatchType } from '@common/time-assistant/records/rules';
import { joinWords, normalisePattern, splitWords } from '@common/time-assistant/rules/rule';
import { escapeForPattern } from '@common/values/escape-for-pattern';

type Pattern = Pick<GuessRule, 'matchType' | 'pattern'>;

/** The words of a list, followed by what was typed: commas part words too. */
export const withWords = (pattern: string, typed: string): string =>
  joinWords(splitWords(`${pattern}\n${typed.replaceAll(',', '\n')}`));

/** What a rule looks for, as another way of matching writes it. */
export function convertPattern({ matchType, pattern }: Pattern, next: RuleMatchType): string {
  if (matchType !== 'containsAny') {
    return next === 'containsAny' ? normalisePattern(next, pattern) : pattern;
  }
  const words = splitWords(pattern);
  if (next === 'contains') return words[0] ?? '';
  return words.map(escapeForPattern).join('|');
}
