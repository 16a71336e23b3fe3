import { messageOf } from '@common/errors/message-of';
import { net, type ClientRequest, type ClientRequestConstructorOptions } from 'electron';

interface Sending extends Pick<ClientRequestConstructorOptions, 'session' | 'partition' | 'cache'> {
  url: string;
  method?: string;
  headers?: Readonly<Record<string, string>>;
  body?: Buffer;
  /** Whether the session's cookies go along and the answer's are kept. */
  withCookies: boolean;
  /** A refused redirect ends the request before anything goes to the other address. */
  redirect?: 'follow' | 'refuse';
  timeoutMs: number;
  /** Of the answer's body, as much as is worth reading; everything when absent. */
  maxAnswerBytes?: number;
  /** Ends the request; its outcome is then "stopped". */
  signal?: AbortSignal;
  onStart?(request: ClientRequest): void;
}

interface HttpAnswer {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  body: Buffer;
}

/** How a request ended. Only "unsent" is sure that nothing has left. */
export type Outcome =
  | { kind: 'answered'; answer: HttpAnswer }
  | { kind: 'unsent'; message: string }
  | { kind: 'failed'; message: string; during: 'request' | 'answer'; afterRedirect: boolean }
  | { kind: 'cut' }
  | { kind: 'redirected' }
  | { kind: 'timed-out' }
  | { kind: 'stopped' };

/** Sends one request and never rejects. The first outcome counts; what comes later is ignored. */
export function send(sending: Sending): Promise<Outcome> {
  const { signal, timeoutMs, maxAnswerBytes = Infinity } = sending;
  if (signal?.aborted) return Promise.resolve({ kind: 'stopped' });

  let request: ClientRequest;
  try {
    request = createRequest(sending);
  } catch (error) {
    return Promise.resolve({ kind: 'unsent', message: messageOf(error) });
  }

  return new Promise((resolve) => {
    const settle = (outcome: Outcome): void => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', stop);
      resolve(outcome);
    };
    const abortWith = (outcome: Outcome): void => {
      settle(outcome);
      request.abort();
    };
    const stop = (): void => abortWith({ kind: 'stopped' });
    const timer = setTimeout(() => abortWith({ kind: 'timed-out' }), timeoutMs);
    signal?.addEventListener('abort', stop);

    let afterRedirect = false;
    request.on('redirect', () => {
      afterRedirect = true;
      if (sending.redirect === 'refuse') abortWith({ kind: 'redirected' });
    });
    request.on('error', ({ message }) =>
      settle({ kind: 'failed', message, during: 'request', afterRedirect }),
    );
    request.on('response', (response) => {
      const chunks: Buffer[] = [];
      let kept = 0;
      response.on('data', (chunk) => {
        if (kept >= maxAnswerBytes) return;
        chunks.push(chunk);
        kept += chunk.length;
      });
      response.on('error', (error: unknown) =>
        settle({ kind: 'failed', message: messageOf(error), during: 'answer', afterRedirect }),
      );
      response.on('aborted', () => settle({ kind: 'cut' }));
      response.on('end', () => {
        const { statusCode: status, statusMessage: statusText } = response;
        const headers = joinedHeaders(response.headers);
        const body = Buffer.concat(chunks);
        settle({ kind: 'answered', answer: { status, statusText, headers, body } });
      });
    });
    sending.onStart?.(request);
    request.end(sending.body);
  });
}

function createRequest(sending: Sending): ClientRequest {
  const { url, method, session, partition, cache, withCookies, headers = {} } = sending;
  const request = net.request({
    url,
    method,
    session,
    partition,
    cache,
    ...(withCookies ? { useSessionCookies: true } : { credentials: 'omit' }),
    redirect: sending.redirect === 'refuse' ? 'manual' : 'follow',
  });
  for (const [name, value] of Object.entries(headers)) request.setHeader(name, value);
  return request;
}

function joinedHeaders(headers: Record<string, string | string[]>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [name.toLowerCase(), [value].flat().join(', ')]),
  );
}
