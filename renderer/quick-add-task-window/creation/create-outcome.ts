import type { ApiErrorDetails } from '@common/requests/records';
import { isWithoutAnswer } from '@common/requests/without-answer';

/** "uncertain": the service may have it, and sending it again could make a second one. */
export type FailedOutcome = 'failed' | 'uncertain';

type Failure = Omit<ApiErrorDetails, 'status'> & { status: number | null; message: string };

const NOT_SENT =
  /ERR_INTERNET_DISCONNECTED|ERR_NAME_NOT_RESOLVED|ERR_CONNECTION_REFUSED|ERR_ADDRESS_UNREACHABLE|ERR_NETWORK_ACCESS_DENIED|ERR_PROXY_CONNECTION_FAILED|transport unavailable|Refusing to send/i;

/** What is known of a failed request, with a status only when the service answered. */
export function failureOf(error: unknown): Failure {
  const details = (typeof error === 'object' && error ? error : {}) as ApiErrorDetails;
  const status = Number.isInteger(details.status) && Number(details.status) > 0;
  return {
    notSent: details.notSent,
    maybeSaved: details.maybeSaved,
    body: details.body,
    status: status ? Number(details.status) : null,
    message: error instanceof Error ? error.message : String(error ?? ''),
  };
}

export function createOutcome(error: unknown): FailedOutcome {
  const { notSent, maybeSaved, status, message } = failureOf(error);
  if (notSent) return 'failed';
  if (maybeSaved === true) return 'uncertain';
  if (status !== null) return isWithoutAnswer(status) ? 'uncertain' : 'failed';
  return NOT_SENT.test(message) ? 'failed' : 'uncertain';
}

/** Statuses that the next subtask would meet as well. */
const BLOCKING = [401, 403, 404, 429];

export function stopsRemainingSubtasks(error: unknown, outcome: FailedOutcome): boolean {
  const { status } = failureOf(error);
  return outcome === 'uncertain' || status === null || status >= 500 || BLOCKING.includes(status);
}
