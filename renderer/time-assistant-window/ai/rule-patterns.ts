import { parseAIJson } from '@common/ai/answer-json';
import { RULE_LIMITS } from '@common/time-assistant/rules/rule';
import { isRecord } from '@common/values/is-record';
import type { RuleProposal } from '../shared/records';
import { genericTexts, isUsablePattern, trimSeparators } from './shared-title-pattern';
import { blockTitleLines, oneLine, type ActivityWindow } from './window-titles';

export interface PatternAnswer {
  field: 'title' | 'app';
  pattern: string;
}

/** The texts that the AI was shown, by where they come from. */
export type SentTexts = Record<PatternAnswer['field'], string[]>;

const LONGEST_TARGET = 140;

const FIELD_NOUNS: Record<RuleProposal['field'], string> = {
  title: 'window title',
  site: 'website',
  app: 'app name',
  calendar: 'window title',
};

const INSTRUCTIONS = `Suggest one short text for a rule that recognises this kind of work from window titles.
The rule matches when the window title (or the app name) contains the text, whatever the case.
Choose words that the titles share and that name the work: a project, client, repository, document or ticket. Not an app or browser name, a date, a count or a status.
Copy the text exactly as a title writes it, and keep it under 60 characters.
Answer with JSON only, no other text: {"field":"title","pattern":"<text>"}
"field" is "title" for the window title or "app" for the app name.`;

/** Asks for the text that a rule should look for; null without a title to learn from. */
export function buildSuggestPatternPrompt({
  items,
  targetName,
  field,
}: {
  items: readonly ActivityWindow[];
  /** Where the work goes; may be empty. */
  targetName: string;
  field: RuleProposal['field'];
}): { prompt: string; sentTexts: SentTexts } | null {
  const titleLines = blockTitleLines(items);
  if (titleLines.length === 0) return null;
  const prompt = [
    INSTRUCTIONS,
    '',
    `The rule assigns the work to: ${oneLine(targetName, LONGEST_TARGET) || 'the chosen project'}`,
    `The rule currently looks at the ${FIELD_NOUNS[field]}.`,
    '',
    'Window titles (time · app · title):',
    ...titleLines,
  ].join('\n');
  const sentTexts = {
    title: items.map(({ windowTitle, urlBucket }) => windowTitle?.trim() || urlBucket?.trim()),
    app: items.map(({ appName }) => appName?.trim()),
  };
  return {
    prompt,
    sentTexts: { title: sentTexts.title.filter(isText), app: sentTexts.app.filter(isText) },
  };
}

const isText = (text: string | undefined): text is string => Boolean(text);

/** Null for an answer that makes no rule, or one that would match nothing. */
export function parseSuggestPatternAnswer(
  answer: string,
  sentTexts: SentTexts,
): PatternAnswer | null {
  const found: unknown = parseAIJson(answer, isRecord);
  if (!isRecord(found) || typeof found.pattern !== 'string') return null;
  const { field = 'title' } = found;
  if (field !== 'title' && field !== 'app') return null;
  const pattern = trimSeparators(found.pattern).slice(0, RULE_LIMITS.patternLength);
  const wanted = pattern.toLowerCase();
  const isKnown = sentTexts[field].some((text) => text.toLowerCase().includes(wanted));
  if (!pattern || !isKnown) return null;
  const isUsable = field === 'app' || isUsablePattern(pattern, genericTexts(sentTexts.app));
  return isUsable ? { field, pattern } : null;
}
