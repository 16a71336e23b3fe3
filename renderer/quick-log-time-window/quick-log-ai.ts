import { parseAIJson } from '@common/ai/answer-json';
import { parseDurationInput } from '@common/time/duration-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { parseTypedDate } from '@common/time/typed-date';
import { isRecentDay } from '@common/time-logging/find-date-in-text';
import { isLoggableMinutes } from '@common/time-logging/parse-time-text';
import { isRecord } from '@common/values/is-record';

/** What the site's AI read in a line of free text. */
export interface QuickLogAIFill {
  /** 0 for none. */
  minutes: number;
  /** Local "YYYY-MM-DD". */
  date: string | null;
  /** Words that find the task. */
  taskQuery: string;
  description: string;
  /** An answer to a text that is no longer shown comes too late. */
  sentText: string;
}

const LONGEST_QUERY = 80;
const LONGEST_DESCRIPTION = 300;

export function buildQuickLogPrompt(text: string, today = new Date()): string {
  const weekday = today.toLocaleDateString('en-US', { weekday: 'long' });
  const date = tsToLocalDateStr(today.getTime());
  return [
    'Read a request to log time worked and answer with only a JSON object, no other text:',
    '{"minutes": 45, "date": "YYYY-MM-DD", "taskQuery": "...", "description": "..."}',
    'Rules:',
    '- minutes: the duration as a whole number of minutes. Leave it out if the request gives no duration.',
    `- date: the day the work was done, as YYYY-MM-DD. Leave it out if no day is given. Today is ${weekday} ${date}.`,
    '- taskQuery: the few words from the request that name the task or project, copied as written. Leave it out if there are none.',
    '- description: a short note of what was done, only if the request says more than the task name. Leave it out otherwise.',
    '',
    `Request: ${text.trim()}`,
  ].join('\n');
}

/** Null when the answer holds nothing of use. */
export function readQuickLogAnswer(answer: string, sentText: string): QuickLogAIFill | null {
  const found: unknown = parseAIJson(answer, isRecord);
  if (!isRecord(found)) return null;
  const fill = {
    minutes: minutesOf(found.minutes),
    date: dateOf(found.date),
    taskQuery: taskQueryOf(found.taskQuery, sentText),
    description: shortText(found.description, LONGEST_DESCRIPTION),
  };
  return Object.values(fill).some(Boolean) ? { ...fill, sentText } : null;
}

/** As a number they are minutes; a text is read as people write durations: "1.5" is hours. */
function minutesOf(value: unknown): number {
  const minutes = parseDurationInput(Number.isInteger(value) ? `${value as number}` : value);
  return isLoggableMinutes(minutes) ? minutes : 0;
}

function dateOf(value: unknown): string | null {
  const text = typeof value === 'string' ? value.trim() : '';
  const date = /^\d{4}-\d{2}-\d{2}$/.test(text) ? parseTypedDate(text) : null;
  return isRecentDay(date, new Date()) ? text : null;
}

/** Words that the person didn't write would find somebody else's task. */
function taskQueryOf(value: unknown, sentText: string): string {
  const text = typeof value === 'string' ? value : '';
  const bare = text.replace(/^[\s"'“”‘’]+|[\s"'“”‘’.,;:!?]+$/g, '');
  const query = shortText(bare, LONGEST_QUERY);
  const sentWords = significantWords(sentText);
  return significantWords(query).some((word) => sentWords.includes(word)) ? query : '';
}

function shortText(value: unknown, longest: number): string {
  const text = typeof value === 'string' ? value.replace(/\s+/g, ' ').trim() : '';
  return text.length <= longest ? text : '';
}

const significantWords = (text: string): string[] =>
  text.toLowerCase().match(/[\p{L}\p{N}]{3,}/gu) ?? [];
