import { messageOf } from '../errors/message-of';
import type { AIErrorCode, AIErrorRecord } from './records';

/** What the user reads; an aborted request shows nothing. */
export const AI_ERROR_MESSAGES: Record<AIErrorCode, string> = {
  'not-on-plan': 'AI features aren’t available on your plan.',
  'no-credits': 'You’ve used all your AI credits.',
  'rate-limited': 'Reached the AI request limit. Try again in a few minutes.',
  timeout: 'The AI took too long to answer. Try again.',
  truncated: 'The AI response was cut off. Try again.',
  failed: "Couldn't get a response from the AI assistant. Try again.",
  disabled: 'AI features are turned off.',
  'site-off': 'AI is turned off for your Lumivane site.',
  'site-user-type': 'AI isn’t available for your user type on this site.',
  'too-long': 'That’s too much text for AI. Try a shorter selection.',
  aborted: '',
};

interface AIErrorDetails {
  status?: number | null;
  resetAt?: unknown;
  cause?: unknown;
}

export class AIError extends Error implements AIErrorRecord {
  override readonly name = 'AIError';
  readonly code: AIErrorCode;
  readonly status: number | null;
  readonly resetAt: string | null;

  constructor(code: string, { status = null, resetAt, cause }: AIErrorDetails = {}) {
    super('', cause === undefined ? undefined : { cause });
    this.code = isErrorCode(code) ? code : 'failed';
    this.status = status;
    this.resetAt = dateTextOf(resetAt);
    this.message = aiErrorMessage(this);
  }
}

/** Also true for an error of another page, which arrives as plain values. */
export function isAIError(value: unknown): value is AIErrorRecord {
  if (typeof value !== 'object' || value === null) return false;
  const { name, code } = value as { name?: unknown; code?: unknown };
  return name === 'AIError' && typeof code === 'string';
}

/** The text of a code, or of any failure. */
export function aiErrorMessage(failure: unknown): string {
  const { code, resetAt } =
    typeof failure === 'string' ? { code: failure, resetAt: null } : toAIError(failure);
  const message = AI_ERROR_MESSAGES[isErrorCode(code) ? code : 'failed'];
  const resetDay = code === 'no-credits' && resetAt ? dayText(new Date(resetAt)) : '';
  return resetDay ? `${message} They reset on ${resetDay}.` : message;
}

export function aiErrorCodeForStatus(status: unknown): AIErrorCode | null {
  if (status === 403) return 'not-on-plan';
  if (status === 402) return 'no-credits';
  if (status === 429) return 'rate-limited';
  return null;
}

export function toAIError(failure: unknown): AIErrorRecord {
  if (isAIError(failure)) return failure;
  if ((failure as Error | null)?.name === 'AbortError') {
    return new AIError('aborted', { cause: failure });
  }
  const status = statusOf(failure);
  const code = aiErrorCodeForStatus(status) ?? (isTimeout(failure) ? 'timeout' : 'failed');
  return new AIError(code, { status, cause: failure });
}

/** The text when it names a date, else null. */
export function dateTextOf(value: unknown): string | null {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : null;
}

function isErrorCode(code: string): code is AIErrorCode {
  return Object.hasOwn(AI_ERROR_MESSAGES, code);
}

function statusOf(failure: unknown): number | null {
  const { status, response } = (failure ?? {}) as {
    status?: unknown;
    response?: { status?: unknown } | null;
  };
  const found = status ?? response?.status;
  return typeof found === 'number' ? found : null;
}

function isTimeout(failure: unknown): boolean {
  const { timedOut } = (failure ?? {}) as { timedOut?: unknown };
  return timedOut === true || /timed out/i.test(messageOf(failure));
}

function dayText(day: Date): string {
  try {
    return day.toLocaleDateString(undefined, { day: 'numeric', month: 'short' });
  } catch {
    return day.toDateString();
  }
}
