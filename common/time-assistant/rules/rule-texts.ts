import type { GuessRule } from '../records/rules';
import { ruleWords } from './rule';

const quoted = (text: string): string => `“${text}”`;

/** "“invoice”", "“invoice” or “receipt”", "/inv\d+/". */
export function describePattern(rule: Pick<GuessRule, 'matchType' | 'pattern'>): string {
  if (rule.matchType === 'regex') return `/${rule.pattern}/`;
  const words = ruleWords(rule).map(quoted);
  const last = words.pop() ?? quoted('');
  return words.length > 0 ? `${words.join(', ')} or ${last}` : last;
}

export function ruleDisplayName(rule: Pick<GuessRule, 'name' | 'matchType' | 'pattern'>): string {
  if (rule.name) return rule.name;
  return rule.matchType === 'containsAny' ? describePattern(rule) : quoted(rule.pattern);
}
