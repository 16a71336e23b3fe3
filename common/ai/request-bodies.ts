import { AIError } from './errors';

export const FREE_PROMPT_OPTION = 'write-with-ai';
export const REWRITE_OPTIONS = [
  'make-it-better',
  'fix-spelling-and-grammar',
  'simplify',
  'summarize',
] as const;
export const WRITE_WITH_AI_MAX_PROMPT_CHARS = 5000;
export const WRITE_WITH_AI_MAX_TEXT_CHARS = 50_000;

export type RewriteOption = (typeof REWRITE_OPTIONS)[number];

export type AIRequestBody =
  { option: typeof FREE_PROMPT_OPTION; prompt: string } | { option: RewriteOption; text: string };

/** Cuts a long prompt, at the end of a line where there is one. */
export function fitPrompt(prompt: string | null | undefined): string {
  const text = prompt ?? '';
  if (text.length <= WRITE_WITH_AI_MAX_PROMPT_CHARS) return text;
  const start = text.slice(0, WRITE_WITH_AI_MAX_PROMPT_CHARS);
  const lineEnd = start.lastIndexOf('\n');
  return lineEnd > 0 ? start.slice(0, lineEnd) : start;
}

export function askBody(prompt: string | null | undefined): AIRequestBody {
  const text = fitPrompt(prompt).trim();
  if (!text) throw new AIError('failed');
  return { option: FREE_PROMPT_OPTION, prompt: text };
}

export function rewriteBody(option: RewriteOption, text: string | null | undefined): AIRequestBody {
  if (!REWRITE_OPTIONS.includes(option)) {
    throw new TypeError(`Unknown option "${option}": one of ${REWRITE_OPTIONS.join(', ')}`);
  }
  const given = text ?? '';
  if (!given.trim()) throw new AIError('failed');
  if (given.length > WRITE_WITH_AI_MAX_TEXT_CHARS) throw new AIError('too-long');
  return { option, text: given };
}
