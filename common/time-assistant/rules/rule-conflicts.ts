import type { GuessRule } from '../records/rules';
import { CALENDAR_FIELD, ruleWords } from './rule';
import { scheduleCovers, schedulesOverlap } from './rule-schedule';
import { ruleDisplayName } from './rule-texts';

export interface RuleConflict {
  index: number;
  /** The earlier rule that it conflicts with. */
  otherIndex: number;
  kind: 'duplicate' | 'shadowed' | 'overlap';
  message: string;
}

/** What a rule's place below others keeps it from doing: for each rule the first such finding. */
export function findRuleConflicts(rules: readonly GuessRule[]): RuleConflict[] {
  const compared = rules.map(readRule);
  return compared.flatMap((rule, index) => {
    if (!isActive(rule)) return [];
    for (const [otherIndex, earlier] of compared.slice(0, index).entries()) {
      const isRival = isActive(earlier) && earlier.accountUuid === rule.accountUuid;
      const finding = isRival ? conflictOf(earlier, rule) : null;
      if (finding) return [{ index, otherIndex, ...finding }];
    }
    return [];
  });
}

/** Every rule is compared with all before it, so what that takes is made once. */
interface ComparedRule extends GuessRule {
  /** In lower case. */
  words: string[];
  /** What it looks for, in one order and in lower case. */
  text: string;
}

function readRule(rule: GuessRule): ComparedRule {
  const pattern = rule.pattern.trim();
  const words = ruleWords(rule).map((word) => word.toLowerCase());
  // No list of words begins with an empty line.
  const text = rule.matchType === 'regex' ? `\n${pattern}` : [...words].sort().join('\n');
  return { ...rule, pattern, words, text: text.toLowerCase() };
}

const isActive = ({ pattern, enabled }: GuessRule): boolean => pattern !== '' && enabled;

function conflictOf(
  earlier: ComparedRule,
  rule: ComparedRule,
): Pick<RuleConflict, 'kind' | 'message'> | null {
  const isSameText = earlier.field === rule.field && earlier.text === rule.text;
  const isContained = matchesAllOf(earlier, rule);
  if (!isSameText && !isContained) return null;
  const name = ruleDisplayName(earlier);
  const isCovered = scheduleCovers(earlier.schedule, rule.schedule);
  if (isCovered && isSameText && targetOf(earlier) === targetOf(rule)) {
    return { kind: 'duplicate', message: `Same as ${name}.` };
  }
  if (isCovered && isContained) {
    const message = `${name} is above it and matches everything this rule does, so this one never applies.`;
    return { kind: 'shadowed', message };
  }
  if (isSameText && schedulesOverlap(earlier.schedule, rule.schedule)) {
    const message = `Looks for the same text as ${name}, which wins when their times overlap.`;
    return { kind: 'overlap', message };
  }
  return null;
}

const targetOf = ({ target }: GuessRule): string =>
  JSON.stringify([target.projectId ?? '', target.taskId ?? '']);

function matchesAllOf(earlier: ComparedRule, rule: ComparedRule): boolean {
  const reachesField =
    earlier.field === rule.field || (earlier.field === 'any' && rule.field !== CALENDAR_FIELD);
  if (!reachesField) return false;
  if (earlier.text === rule.text) return true;
  return (
    rule.words.length > 0 &&
    rule.words.every((word) => earlier.words.some((found) => word.includes(found)))
  );
}
