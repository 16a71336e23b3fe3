import { cutText } from '@common/values/cut-text';
import { isRecord } from '@common/values/is-record';

const LONGEST = 300;

/** What the service said in a refusal, as one line; empty when it is nothing for people to read. */
export function serviceErrorText(body: unknown): string {
  const text = typeof body === 'string' ? body.trim() : '';
  if (!text || text.startsWith('<')) return '';
  let answer: unknown;
  try {
    answer = JSON.parse(text);
  } catch {
    return text.length <= LONGEST && !/[{}<>]/.test(text) ? cleanMessageText(text) : '';
  }
  if (!isRecord(answer)) return '';
  const pieces = piecesOf(answer).map(cleanMessageText).filter(Boolean);
  return cleanMessageText([...new Set(pieces)].join('; '));
}

function piecesOf(answer: Record<string, unknown>): string[] {
  const errors: unknown[] = Array.isArray(answer.errors) ? answer.errors : [];
  const listed = errors.map((error) => {
    if (typeof error === 'string') return error;
    if (!isRecord(error)) return '';
    const parts = [error.title, error.detail].filter(isText).map((part) => part.trim());
    return [...new Set(parts)].join(': ');
  });
  return [
    ...listed,
    ...[answer.MESSAGE, answer.message, answer.error, answer.ERROR].filter(isText),
  ];
}

const isText = (value: unknown): value is string => typeof value === 'string' && !!value.trim();

function cleanMessageText(text: string): string {
  const clean = text.replace(/\s+/g, ' ').trim();
  return clean.length > LONGEST ? cutText(clean, LONGEST - 1) : clean;
}
