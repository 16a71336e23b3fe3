import type { ReportFile } from '@common/support/records';
import { redactText, type RedactOptions } from './redaction/redact-text';

const LONGEST_NOTE = 20_000;

export const WHAT_HAPPENED = {
  path: 'what-happened.txt',
  label: 'What happened',
  description: 'What you wrote in "What happened?", if anything (redacted the same way)',
} as const;

/** The person's note as a file of the report; null when there is none. */
export function whatHappenedFile(note: unknown, options: RedactOptions): ReportFile | null {
  const text = typeof note === 'string' ? note.trim() : '';
  if (!text) return null;
  return { ...WHAT_HAPPENED, content: `${redactText(text.slice(0, LONGEST_NOTE), options)}\n` };
}
