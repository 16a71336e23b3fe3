import { isWithoutAnswer } from '@common/requests/without-answer';
import { ApiError, withSignInHint } from './api-error';
import { serviceErrorText } from './service-error-text';

/** That the service refused a request, with its reason; empty after any other failure. */
export function refusalText(error: unknown): string {
  const { status = 0, body = '' } = error instanceof ApiError ? error : {};
  const isRefused = status >= 400 && status < 500 && status !== 401 && !isWithoutAnswer(status);
  if (!isRefused) return '';
  const reason = serviceErrorText(body).replace(/\.$/, '');
  return `Lumivane refused it${reason && `: ${reason}`}.`;
}

/** Goes on after a sentence that says what failed: why, or what may help. */
export function withAdvice(message: string, error: unknown): string {
  const refusal = refusalText(error);
  if (refusal) return `${message} ${refusal}`;
  return withSignInHint(`${message} Check your connection and try again.`, error);
}
