import { tsToLocalDateStr } from '@common/time/local-day';

/** Together with the instructions it stays below what the AI takes. */
export const LONGEST_FILL_TEXT = 4000;

/** The pasted text as it counts and is sent, before it is cut. */
export const preparedFillText = (text: string): string => text.replace(/\r\n?/g, '\n').trim();

/** Asks the AI to read a task out of a text. */
export function buildFillPrompt(text: string, today: Date): string {
  return [
    'Read the text below and fill in a task from it. Answer with one JSON object and nothing else:',
    '{"name": string, "description": string, "priority": "low" | "medium" | "high" | "", "dueDate": "YYYY-MM-DD" | "", "subtasks": string[]}',
    'Rules:',
    '- Fill a field only when the text states it, else give "" (or [] for subtasks). Never guess a priority or a due date.',
    '- name: a short imperative task title, under 100 characters.',
    '- description: the useful details in plain text, kept short.',
    `- dueDate: a date that the text gives, as YYYY-MM-DD. Today is ${tsToLocalDateStr(today.getTime())}: work out words like "tomorrow" or "Friday" from it.`,
    '- subtasks: at most 12 short imperative lines, only for steps that the text lists or clearly asks for.',
    '',
    'Text:',
    preparedFillText(text).slice(0, LONGEST_FILL_TEXT),
  ].join('\n');
}
