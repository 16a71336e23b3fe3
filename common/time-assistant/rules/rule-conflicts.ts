import type { GuessRule } from '../records';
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
  const trimmed = rules.map((rule) => ({ ...rule, pattern: rule.pattern.trim() }));
  return trimmed.flatMap((rule, index) => {
    if (!isActive(rule)) return [];
    for (const [otherIndex, earlier] of trimmed.slice(0, index).entries()) {
      const isRival = isActive(earlier) && earlier.accountUuid === rule.accountUuid;
      const finding = isRival ? conflictOf(earlier, rule) : null;
      if (finding) return [{ index, otherIndex, ...finding }];
    }
    return [];
  });
}

const isActive = ({ pattern, enabled }: GuessRule): boolean => pattern !== '' && enabled;

function conflictOf(
  earlier: GuessRule,
  rule: GuessRule,
): Pick<RuleConflict, 'kind' | 'message'> | null {
  const name = ruleDisplayName(earlier);
  const isCovered = scheduleCovers(earlier.schedule, rule.schedule);
  const isSameText = looksForSame(earlier, rule);
  if (isCovered && isSameText && targetOf(earlier) === targetOf(rule)) {
    return { kind: 'duplicate', message: `Same as ${name}.` };
  }
  if (isCovered && matchesAllOf(earlier, rule)) {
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

const lowerWords = (rule: GuessRule): string[] => ruleWords(rule).map((word) => word.toLowerCase());

const looksForSame = (one: GuessRule, other: GuessRule): boolean =>
  one.field === other.field && hasSamePattern(one, other);

function hasSamePattern(one: GuessRule, other: GuessRule): boolean {
  if (one.matchType === 'regex' || other.matchType === 'regex') {
    return (
      one.matchType === other.matchType && one.pattern.toLowerCase() === other.pattern.toLowerCase()
    );
  }
  return lowerWords(one).sort().join('\n') === lowerWords(other).sort().join('\n');
}

function matchesAllOf(earlier: GuessRule, rule: GuessRule): boolean {
  const reachesField =
    earlier.field === rule.field || (earlier.field === 'any' && rule.field !== CALENDAR_FIELD);
  if (!reachesField) return false;
  if (earlier.matchType === 'regex' || rule.matchType === 'regex') {
    return hasSamePattern(earlier, rule);
  }
  const earlierWords = lowerWords(earlier);
  const words = lowerWords(rule);
  return (
    words.length > 0 && words.every((word) => earlierWords.some((found) => word.includes(found)))
  );
}
