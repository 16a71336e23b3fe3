import { isRecord } from '../../values/is-record';
import type { GuessRule, RuleField, RuleMatchType } from '../records/rules';

/** In the order in which the editor lists them. */
export const RULE_FIELDS = ['any', 'title', 'app', 'site', 'calendar'] as const;
export const CALENDAR_FIELD = 'calendar';
export const MATCH_TYPES = ['contains', 'containsAny', 'regex'] as const;

export const FIELD_LABELS: Readonly<Record<RuleField, string>> = {
  any: 'Title, app or site',
  title: 'Window title',
  app: 'App',
  site: 'Site',
  calendar: 'Calendar entry title',
};

export const RULE_LIMITS = {
  patternLength: 200,
  nameLength: 80,
  rulesPerAccount: 200,
  unboundedQuantifiers: 2,
} as const;

const TARGET_NAME_LENGTH = 200;

/** A rule as it is stored, made of what a page, a file or a dialog has of it. */
export function normaliseRule(rule: unknown, accountUuid: unknown): GuessRule | null {
  if (!isRecord(rule) || typeof accountUuid !== 'string' || !accountUuid) return null;
  const matchType = oneOf<RuleMatchType>(MATCH_TYPES, rule.matchType) ?? 'contains';
  return {
    id: textOf(rule.id).slice(0, 64) || null,
    accountUuid,
    name: textOf(rule.name).trim().slice(0, RULE_LIMITS.nameLength),
    enabled: rule.enabled !== false,
    field: oneOf<RuleField>(RULE_FIELDS, rule.field) ?? 'any',
    matchType,
    pattern: shortened(matchType, normalisePattern(matchType, textOf(rule.pattern))),
    target: normaliseTarget(rule.target),
    schedule: normaliseSchedule(rule.schedule),
    createdAt: timeOf(rule.createdAt),
    updatedAt: timeOf(rule.updatedAt),
  };
}

export const normalisePattern = (matchType: RuleMatchType, pattern: string): string =>
  matchType === 'containsAny' ? joinWords(splitWords(pattern)) : pattern.trim();

/** The words of a list with one a line, each once. */
export function splitWords(text: string): string[] {
  const words = new Map<string, string>();
  for (const line of text.split(/\r?\n|\r/)) {
    const word = line.trim();
    if (word && !words.has(word.toLowerCase())) words.set(word.toLowerCase(), word);
  }
  return [...words.values()];
}

export const joinWords = (words: readonly string[]): string => words.join('\n');

/** The texts that a rule looks for; a regular expression has none. */
export function ruleWords({
  matchType,
  pattern,
}: Pick<GuessRule, 'matchType' | 'pattern'>): string[] {
  if (matchType === 'regex') return [];
  if (matchType === 'containsAny') return splitWords(pattern);
  return pattern.trim() ? [pattern.trim()] : [];
}

/** Of a list of words only whole ones are kept. */
function shortened(matchType: RuleMatchType, pattern: string): string {
  if (pattern.length <= RULE_LIMITS.patternLength) return pattern;
  const start = pattern.slice(0, RULE_LIMITS.patternLength + 1);
  return matchType === 'containsAny'
    ? start.slice(0, Math.max(0, start.lastIndexOf('\n')))
    : start.slice(0, -1);
}

function normaliseTarget(given: unknown): GuessRule['target'] {
  const target = isRecord(given) ? given : {};
  const taskId = textOf(target.taskId).trim() || null;
  return {
    projectId: textOf(target.projectId).trim() || null,
    projectName: nameOf(target.projectName),
    taskId,
    taskName: taskId && nameOf(target.taskName),
  };
}

function normaliseSchedule(given: unknown): GuessRule['schedule'] {
  const { days, from, to } = isRecord(given) ? given : {};
  const weekdays = new Set<unknown>(Array.isArray(days) ? days : []);
  return {
    days: [0, 1, 2, 3, 4, 5, 6].filter((day) => weekdays.has(day)),
    from: textOf(from),
    to: textOf(to),
  };
}

const oneOf = <Value extends string>(values: readonly Value[], value: unknown): Value | undefined =>
  values.find((known) => known === value);

const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

const nameOf = (value: unknown): string | null =>
  textOf(value).slice(0, TARGET_NAME_LENGTH) || null;

const timeOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null;
