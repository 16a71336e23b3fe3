import { formatFileSize } from '@common/files/format-file-size';
import type { ApiReply, ApiRequest, ApiRequestBody } from '@common/requests/records';
import { net } from 'electron';
import { sessionManager } from '../session-manager';
import { isRead } from './cache-rules';
import { buildMultipartBody } from './multipart';
import { send, type Outcome } from './send';
import { tellingStatus } from './telling-status';
import { isWrite, writeFailureOutcome } from './write-failure';

const REQUEST_TIMEOUT_MS = 30_000;
const UPLOAD_TIMEOUT_MS = 120_000;

/**
 * Sends one request in the account's session, or in the default session without an account. Never
 * rejects: without an answer the status is 0, and for a write exactly one of `maybeSaved` and
 * `notSent` is true.
 */
export async function performRequest(request: Omit<ApiRequest, 'cache'>): Promise<ApiReply> {
  const method = (request.method ?? 'GET').toUpperCase();
  const offlineAtStart = isWrite(method) && !net.isOnline();
  const timeoutMs =
    request.timeoutMs ?? (request.body?.kind === 'form' ? UPLOAD_TIMEOUT_MS : REQUEST_TIMEOUT_MS);

  const outcome = await send({
    ...contentOf(request),
    url: request.url,
    method,
    session: await sessionManager.sessionForRequest(request.accountUuid),
    // The app keeps answers itself, and knows when they are stale. Writes go through the session's
    // store, which then forgets what the site's own pages read there.
    ...(isRead(method) && { cache: 'no-store' }),
    withCookies: true,
    timeoutMs,
  });
  if (outcome.kind === 'answered') {
    const { statusText, headers } = outcome.answer;
    const body = outcome.answer.body.toString('utf8');
    const status = tellingStatus(outcome.answer.status, { url: request.url, body });
    // The session's cookies are no page's business.
    delete headers['set-cookie'];
    return { status, statusText, headers, body };
  }
  const error = errorText(outcome, timeoutMs);
  return {
    ...noAnswer(error),
    ...(outcome.kind === 'timed-out' && { timedOut: true }),
    ...(isWrite(method) &&
      writeFailureOutcome({
        error,
        offlineAtStart,
        threw: outcome.kind === 'unsent',
        afterRedirect: outcome.kind === 'failed' && outcome.afterRedirect,
      })),
  };
}

export function noAnswer(error: string): ApiReply {
  return { status: 0, statusText: '', headers: {}, body: '', error };
}

function contentOf({ headers = {}, body, bearer }: Omit<ApiRequest, 'cache'>): {
  headers: Record<string, string>;
  body?: Buffer;
} {
  const sent: Record<string, string> = {};
  for (const [name, value] of Object.entries(headers)) {
    if (value != null) sent[name] = String(value);
  }
  const content = encodedBody(body);
  if (content) {
    const named = Object.keys(sent).filter((name) => name.toLowerCase() === 'content-type');
    if (content.replacesType) for (const name of named) delete sent[name];
    if (content.replacesType || named.length === 0) sent['Content-Type'] = content.type;
  }
  if (bearer) sent.Authorization = `Bearer ${bearer}`;
  return { headers: sent, body: content?.bytes };
}

interface EncodedBody {
  bytes: Buffer;
  type: string;
  /** Only the form knows the boundary between its parts. */
  replacesType: boolean;
}

function encodedBody(body: ApiRequestBody | undefined): EncodedBody | undefined {
  switch (body?.kind) {
    case 'json':
      return { bytes: Buffer.from(body.text), type: 'application/json', replacesType: false };
    case 'form': {
      const { buffer, contentType } = buildMultipartBody(body);
      return { bytes: buffer, type: contentType, replacesType: true };
    }
    default:
      return undefined;
  }
}

function errorText(outcome: Exclude<Outcome, { kind: 'answered' }>, timeoutMs: number): string {
  switch (outcome.kind) {
    case 'unsent':
    case 'failed':
      return outcome.message;
    case 'timed-out':
      return `timed out after ${Math.round(timeoutMs / 1000)}s`;
    case 'too-large':
      return `the answer is larger than ${formatFileSize(outcome.limitBytes)}`;
    default:
      return 'response aborted';
  }
}
