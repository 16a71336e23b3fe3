import { formatDurationMs } from '../../time/minutes-text';
import type { ProjectGuess } from '../records/guesses';
import type { GuessRule } from '../records/rules';
import { prepareCalendarRules, prepareRules, type PreparedRules } from './prepared-rules';
import { isOverBudget, timed } from './rule-budget';
import {
  cutText,
  findMatch,
  isEnough,
  ruleMatch,
  totalDuration,
  type RuleSession,
} from './rule-matching';
import { scheduledMs } from './rule-schedule';
import { describePattern, ruleDisplayName } from './rule-texts';

type Rules = PreparedRules | readonly GuessRule[];

const isPrepared = (rules: Rules): rules is PreparedRules => 'prepared' in rules;

const PLACES = {
  any: 'a window',
  title: 'a window title',
  app: 'the app',
  site: 'the site',
  calendar: 'a calendar entry',
} as const;

/** The project of the first rule that matches enough of the sessions. */
export function guessFromRules({
  sessions,
  rules,
  accountUuid,
}: {
  sessions: readonly RuleSession[];
  rules: Rules;
  accountUuid: string | null;
}): ProjectGuess | null {
  const prepared = isPrepared(rules) ? rules : prepareRules(rules, accountUuid);
  const total = totalDuration(sessions);
  if (prepared.accountUuid !== accountUuid || total <= 0) return null;
  for (const { rule, matcher, budget } of prepared.entries) {
    if (isOverBudget(rule, budget)) continue;
    const { ms, titles } = ruleMatch(rule, matcher, sessions, budget);
    if (!isEnough(ms, total)) continue;
    const where = PLACES[rule.field];
    const reason = `${describePattern(rule)} in ${where}, ${formatDurationMs(ms)}`;
    return { ...guessOf(rule), ms, reason, matchedTitles: titles };
  }
  return null;
}

function guessOf(rule: GuessRule): Omit<ProjectGuess, 'reason'> {
  const { projectId, projectName, taskId, taskName } = rule.target;
  return {
    source: 'rule',
    ruleId: rule.id,
    ruleName: ruleDisplayName(rule),
    projectId,
    projectName,
    taskId,
    taskName: taskId && taskName,
  };
}

/** What rules read of a calendar entry. */
export interface RuleCalendarEntry {
  title: string;
  description?: string | null;
  startTime: number;
  endTime: number;
  isTimeBlock?: boolean;
  timeBlock?: { taskName: string; projectName: string } | null;
}

/** What a calendar rule is tested on. */
export function calendarEntryTexts(entry: RuleCalendarEntry): string[] {
  const { title, description, isTimeBlock, timeBlock } = entry;
  const texts = isTimeBlock
    ? [timeBlock?.taskName || timeBlock?.projectName || title, description]
    : [title];
  return texts.filter((text) => text?.trim()).map((text) => cutText(text ?? ''));
}

/** The project of the first calendar rule that an entry's texts match. */
export function guessFromCalendarRules({
  entry,
  rules,
  accountUuid,
}: {
  entry: RuleCalendarEntry;
  rules: Rules;
  accountUuid: string | null;
}): ProjectGuess | null {
  const prepared = isPrepared(rules) ? rules : prepareCalendarRules(rules, accountUuid);
  if (!accountUuid || prepared.accountUuid !== accountUuid || !prepared.calendar) return null;
  const texts = calendarEntryTexts(entry);
  for (const { rule, matcher, budget } of prepared.entries) {
    if (isOverBudget(rule, budget)) continue;
    const text = timed(budget, () => findMatch(matcher, texts, budget));
    if (text === undefined || !isScheduled(rule, entry)) continue;
    return { ...guessOf(rule), reason: `during “${text}”` };
  }
  return null;
}

/** An entry that crosses the edge of a rule's hours belongs where more of it lies. */
function isScheduled({ schedule }: GuessRule, { startTime, endTime }: RuleCalendarEntry): boolean {
  return scheduledMs(schedule, startTime, endTime) >= (endTime - startTime) / 2;
}
