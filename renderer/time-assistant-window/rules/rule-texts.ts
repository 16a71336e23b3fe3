import type { GuessRule, RulePreview } from '@common/time-assistant/records/rules';
import { FIELD_LABELS } from '@common/time-assistant/rules/rule';
import { describeSchedule } from '@common/time-assistant/rules/rule-schedule';
import { describePattern } from '@common/time-assistant/rules/rule-texts';
import { counted } from '@common/values/counted';

/* What is said of rules. `day` is "today" or "on this day". */

/** "Window title contains “Acme” → Acme › Design · Mon–Fri". */
export function ruleSummary(rule: GuessRule): string {
  const verb = rule.matchType === 'regex' ? 'matches' : 'contains';
  const looksFor = `${FIELD_LABELS[rule.field]} ${verb} ${describePattern(rule)}`;
  const schedule = describeSchedule(rule.schedule);
  return `${looksFor} → ${targetName(rule.target)}${schedule && ` · ${schedule}`}`;
}

function targetName({ projectId, projectName, taskId, taskName }: GuessRule['target']): string {
  const project = projectName || (projectId ? `Project ${projectId}` : 'no project');
  return taskId ? `${project} › ${taskName || `Task ${taskId}`}` : project;
}

/** Beside a rule in the list; empty when nothing is counted. */
export function matchCount(preview: RulePreview | undefined, day: string): string {
  if (!preview || preview.calendar) return '';
  return preview.slow ? 'too slow' : `${preview.matches} ${day}`;
}

/** The same in full. */
export function matchDetails(
  preview: RulePreview | undefined,
  { enabled }: GuessRule,
  day: string,
): string {
  if (!preview || preview.calendar) return '';
  if (preview.slow) {
    return 'This expression took too long on some windows, so it was skipped. Simplify it.';
  }
  const { matches, wins } = preview;
  const lost = matches - wins;
  const found = `Matches ${counted(matches, 'suggestion')} ${day}`;
  if (!enabled) return `${found}; it is turned off`;
  return lost > 0 ? `${found}; ${lost} of them ${goes(lost)} to a rule above` : found;
}

const goes = (count: number): string => (count === 1 ? 'goes' : 'go');

/** Under the rule that is being edited; null for the preview while it is on its way. */
export function draftPreviewText(
  preview: RulePreview | null,
  rule: GuessRule,
  { day, hasPatternProblem }: { day: string; hasPatternProblem: boolean },
): string {
  if (rule.field === 'calendar') return '';
  if (!rule.pattern.trim()) {
    return `Type what to look for to see how many suggestions ${day} it matches.`;
  }
  if (hasPatternProblem) {
    return `Fix what to look for to see how many suggestions ${day} it matches.`;
  }
  if (!preview) return 'Checking…';
  if (preview.slow) {
    return 'This expression took too long on some windows and was skipped. Simplify it, or use “contains”.';
  }
  const { matches, wins } = preview;
  const found = `Would match ${counted(matches, 'suggestion')} ${day}.`;
  if (!rule.enabled) return `${found} It is turned off.`;
  const lost = rule.target.projectId ? matches - wins : 0;
  return lost > 0 ? `${found} ${whichGo(lost, matches)} to a rule above, which wins.` : found;
}

function whichGo(lost: number, matches: number): string {
  if (lost < matches) return `${lost} of them ${goes(lost)}`;
  return lost === 1 ? 'It goes' : 'All go';
}

/** Of a rule that is made beside a log, for the end of the list. */
export function newRuleSentences(preview: RulePreview | null, day: string): string[] {
  if (!preview || preview.calendar) return [];
  const { matches, wins } = preview;
  const lost = matches - wins;
  const found = `Would match ${counted(matches, 'suggestion')} ${day}.`;
  if (lost <= 0) return [found];
  return [found, `${lost} of them ${goes(lost)} to a rule above it, which wins.`];
}
