import { forLatest } from '../../values/for-latest';
import { friendlyAppName } from '../catalogue/apps';
import { sessionDuration } from '../recorded-time';
import type { ActivitySession } from '../records/activity';
import type { GuessRule, RuleField } from '../records/rules';
import { checkRegexSafety, mayTakeLong } from './regex-safety';
import { ruleWords } from './rule';
import { newBudget, timed, type RuleBudget } from './rule-budget';
import { scheduledMs } from './rule-schedule';

export type RuleSession = Pick<
  ActivitySession,
  'startTime' | 'endTime' | 'duration' | 'appName' | 'windowTitle' | 'urlBucket'
>;

/**
 * Whether a text holds what a rule looks for; null when finding out took too long. Who has the text
 * in lower case too saves the test from making it.
 */
export type TextTest = (text: string, lowerCase?: string) => boolean | null;

/** Makes the test of a regular expression under a limit of time, where a process can set one. */
export type PatternTest = (pattern: string) => TextTest;

/** A rule must match this much time, and this share of a suggestion. */
export const RULE_MIN_MS = 60_000;
export const RULE_MIN_SHARE = 0.3;

export const MAX_TEXT_LENGTH = 300;

/** Null for a rule that can't be used. */
export function compileRule(
  rule: Pick<GuessRule, 'matchType' | 'pattern'>,
  testPattern?: PatternTest,
): TextTest | null {
  const { pattern } = rule;
  if (rule.matchType === 'regex') {
    if (!pattern || !checkRegexSafety(pattern).ok) return null;
    if (testPattern) return testPattern(pattern);
    if (mayTakeLong(pattern)) return null;
    const expression = new RegExp(pattern, 'i');
    return (text) => expression.test(text);
  }
  const words = ruleWords(rule).map((word) => word.toLowerCase());
  if (words.length === 0) return null;
  return (text, lowerCase = text.toLowerCase()) => {
    for (const word of words) if (lowerCase.includes(word)) return true;
    return false;
  };
}

/** The first of the texts that holds what a rule looks for; a test that was stopped is the last. */
export function findMatch(
  matcher: TextTest,
  texts: readonly string[],
  budget: RuleBudget,
): string | undefined {
  for (const text of texts) {
    const isMatch = budget.spentMs < Infinity && matcher(text);
    if (isMatch) return text;
    if (isMatch === null) budget.spentMs = Infinity;
  }
  return undefined;
}

export const cutText = (text: string): string => text.slice(0, MAX_TEXT_LENGTH);

/** What a rule on a field is tested on. */
export function sessionTexts(
  { windowTitle, appName, urlBucket }: RuleSession,
  field: RuleField,
): string[] {
  const isAny = field === 'any';
  const texts: string[] = [];
  if (windowTitle && (isAny || field === 'title')) texts.push(cutText(windowTitle));
  if (appName && (isAny || field === 'app')) {
    texts.push(cutText(appName));
    const friendlyName = friendlyAppName(appName);
    if (friendlyName !== 'Unknown' && friendlyName !== appName) texts.push(cutText(friendlyName));
  }
  if (urlBucket && (isAny || field === 'site')) texts.push(cutText(urlBucket));
  return texts;
}

/** The texts of a suggestion's sessions. */
interface FieldTexts {
  ofSessions: string[][];
  distinct: string[];
  /** All in one and in lower case. */
  joined: string;
}

/** An account's rules are all tested on the same list. */
const textsOfLatest = forLatest(
  (_: readonly RuleSession[]): Partial<Record<RuleField, FieldTexts>> => ({}),
);

function textsOf(sessions: readonly RuleSession[], field: RuleField): FieldTexts {
  return (textsOfLatest(sessions)[field] ??= makeTexts(sessions, field));
}

function makeTexts(sessions: readonly RuleSession[], field: RuleField): FieldTexts {
  const ofSessions = sessions.map((session) => sessionTexts(session, field));
  const distinct = [...new Set(ofSessions.flat())];
  return { ofSessions, distinct, joined: distinct.join('\n').toLowerCase() };
}

interface RuleMatch {
  /** The matching time that lies in the rule's schedule. */
  ms: number;
  titles: string[];
}

const NO_MATCH: RuleMatch = { ms: 0, titles: [] };

export function ruleMatch(
  rule: GuessRule,
  matcher: TextTest,
  sessions: readonly RuleSession[],
  budget = newBudget(),
): RuleMatch {
  // Most rules match nothing, which a look at everything at once finds out soonest.
  const { ofSessions, distinct, joined } = textsOf(sessions, rule.field);
  if (rule.matchType !== 'regex' && !matcher(joined, joined)) return NO_MATCH;
  return timed(budget, () => {
    if (findMatch(matcher, distinct, budget) === undefined) return NO_MATCH;
    const isMatch = (_: RuleSession, place: number): boolean =>
      findMatch(matcher, ofSessions[place] ?? [], budget) !== undefined;
    return timeOfMatches(sessions.filter(isMatch), rule.schedule);
  });
}

function timeOfMatches(
  sessions: readonly RuleSession[],
  schedule: GuessRule['schedule'],
): RuleMatch {
  const titles = new Set<string>();
  let ms = 0;
  for (const session of sessions) {
    const scheduled = scheduledMs(schedule, session.startTime, session.endTime);
    const matched = Math.min(sessionDuration(session), scheduled);
    if (matched <= 0) continue;
    ms += matched;
    if (session.windowTitle) titles.add(session.windowTitle);
  }
  return { ms, titles: [...titles] };
}

export const totalDuration = (sessions: readonly RuleSession[]): number =>
  sessions.reduce((sum, session) => sum + sessionDuration(session), 0);

export const isEnough = (matchedMs: number, totalMs: number): boolean =>
  matchedMs >= RULE_MIN_MS && matchedMs >= RULE_MIN_SHARE * totalMs;
