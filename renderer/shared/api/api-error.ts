import type { ApiErrorDetails, ApiResponseInfo } from '@common/requests/records';

/**
 * A request that failed. What is known of it tells callers what to do: `notSent` is safe to repeat,
 * `maybeSaved` is not, `status` and `body` are the service's answer.
 */
export class ApiError extends Error implements ApiErrorDetails {
  declare readonly status?: number;
  declare readonly response?: ApiResponseInfo;
  declare readonly body?: string;
  declare readonly maybeSaved?: boolean;
  declare readonly notSent?: boolean;
  declare readonly timedOut?: boolean;

  constructor(message: string, details: ApiErrorDetails & { response?: ApiResponseInfo } = {}) {
    super(message);
    Object.assign(this, details);
  }
}

/** Whether a write got no answer and yet may have reached the service. */
export function isMaybeSaved(error: unknown): boolean {
  return error instanceof Error && 'maybeSaved' in error && error.maybeSaved === true;
}

/** With what helps when the account's session has ended, which no connection mends. */
export function withSignInHint(message: string, error: unknown): string {
  const isSignedOut = error instanceof ApiError && error.status === 401;
  return isSignedOut ? `${message} You may need to sign in again.` : message;
}

/** `what` begins the sentence: "The timer", "Your time". */
export function maybeSavedMessage(what: string): string {
  return `Lumivane didn't answer. ${what} may have been saved — check before trying again.`;
}
