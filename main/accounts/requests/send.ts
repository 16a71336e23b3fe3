import { messageOf } from '@common/errors/message-of';
import {
  net,
  type ClientRequest,
  type ClientRequestConstructorOptions,
  type IncomingMessage,
} from 'electron';
import type { Readable } from 'node:stream';

/** More than a page could use. Above 512 MB a text can't even be made of the bytes. */
const LARGEST_ANSWER_BYTES = 134_217_728;

interface Sending extends Pick<ClientRequestConstructorOptions, 'session' | 'partition' | 'cache'> {
  url: string;
  method?: string;
  headers?: Readonly<Record<string, string>>;
  body?: Buffer;
  /** Whether the session's cookies go along and the answer's are kept. */
  withCookies: boolean;
  /** A refused redirect ends the request before anything goes to the other address. */
  redirect?: 'follow' | 'refuse' | ((address: string) => boolean);
  timeoutMs: number;
  /** The longest wait for the answer to begin, and for more of it. */
  stallMs?: number;
  /** Of the answer's body, as much as is worth reading; everything when absent. */
  maxAnswerBytes?: number;
  /** Takes the answer's body in place of the memory; the request goes no faster than it does. */
  takeBody?(head: AnswerHead, body: AsyncIterable<Buffer>): Promise<void>;
  /** Ends the request; its outcome is then "stopped". */
  signal?: AbortSignal;
  onStart?(request: ClientRequest): void;
}

export interface AnswerHead {
  status: number;
  statusText: string;
  headers: Record<string, string>;
}

interface HttpAnswer extends AnswerHead {
  body: Buffer;
}

/** How a request ended. Only "unsent" is sure that nothing has left. */
export type Outcome =
  | { kind: 'answered'; answer: HttpAnswer }
  | { kind: 'unsent'; message: string }
  | { kind: 'failed'; message: string; during: 'request' | 'answer'; afterRedirect: boolean }
  | { kind: 'cut' }
  | { kind: 'too-large'; limitBytes: number }
  | { kind: 'redirected'; address: string }
  | { kind: 'timed-out' }
  | { kind: 'stalled' }
  | { kind: 'stopped' };

/** Sends one request and never rejects. The first outcome counts; what comes later is ignored. */
export function send(sending: Sending): Promise<Outcome> {
  const { signal, timeoutMs, stallMs, redirect = 'follow' } = sending;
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
      clearTimeout(stallTimer);
      signal?.removeEventListener('abort', stop);
      resolve(outcome);
      taken?.destroy();
    };
    const abortWith = (outcome: Outcome): void => {
      settle(outcome);
      request.abort();
    };
    const stop = (): void => abortWith({ kind: 'stopped' });
    const timer = setTimeout(() => abortWith({ kind: 'timed-out' }), timeoutMs);
    const stallTimer = stallMs
      ? setTimeout(() => abortWith({ kind: 'stalled' }), stallMs)
      : undefined;
    signal?.addEventListener('abort', stop);

    let afterRedirect = false;
    let taken: Readable | undefined;
    request.on('redirect', (_status, _method, address) => {
      afterRedirect = true;
      if (redirect === 'follow') return;
      if (redirect !== 'refuse' && redirect(address)) request.followRedirect();
      else abortWith({ kind: 'redirected', address });
    });
    request.on('error', ({ message }) =>
      settle({ kind: 'failed', message, during: 'request', afterRedirect }),
    );
    request.on('response', (response) => {
      const head = headOf(response);
      const fail = (error: unknown): void =>
        abortWith({ kind: 'failed', message: messageOf(error), during: 'answer', afterRedirect });
      response.on('error', fail);
      response.on('aborted', () => settle({ kind: 'cut' }));
      if (sending.takeBody) {
        // Electron's typings hide that it is one.
        taken = response as unknown as Readable;
        const pieces = piecesOf(taken, () => stallTimer?.refresh());
        const answer = { ...head, body: NO_BODY };
        sending.takeBody(head, pieces).then(() => settle({ kind: 'answered', answer }), fail);
        return;
      }
      response.on('data', () => stallTimer?.refresh());
      collect(response, sending.maxAnswerBytes, {
        onEnd: (body) => settle({ kind: 'answered', answer: { ...head, body } }),
        onTooLarge: (limitBytes) => abortWith({ kind: 'too-large', limitBytes }),
      });
    });
    sending.onStart?.(request);
    request.end(sending.body);
  });
}

const NO_BODY = Buffer.alloc(0);

/** No more is read than is taken. */
async function* piecesOf(body: Readable, onPiece: () => void): AsyncGenerator<Buffer> {
  for await (const piece of body as AsyncIterable<Buffer>) {
    onPiece();
    yield piece;
  }
}

function collect(
  response: IncomingMessage,
  maxBytes: number | undefined,
  { onEnd, onTooLarge }: { onEnd(body: Buffer): void; onTooLarge(limitBytes: number): void },
): void {
  const chunks: Buffer[] = [];
  let kept = 0;
  response.on('data', (chunk) => {
    if (kept >= (maxBytes ?? LARGEST_ANSWER_BYTES)) {
      if (maxBytes === undefined) onTooLarge(LARGEST_ANSWER_BYTES);
      return;
    }
    chunks.push(chunk);
    kept += chunk.length;
  });
  response.on('end', () => onEnd(Buffer.concat(chunks)));
}

function createRequest(sending: Sending): ClientRequest {
  const { url, method, session, partition, cache, withCookies, headers = {} } = sending;
  const { redirect = 'follow' } = sending;
  const request = net.request({
    url,
    method,
    session,
    partition,
    cache,
    ...(withCookies ? { useSessionCookies: true } : { credentials: 'omit' }),
    redirect: redirect === 'follow' ? 'follow' : 'manual',
  });
  for (const [name, value] of Object.entries(headers)) request.setHeader(name, value);
  return request;
}

function headOf({ statusCode, statusMessage, headers }: IncomingMessage): AnswerHead {
  const joined = Object.entries(headers).map(
    ([name, value]) => [name.toLowerCase(), [value].flat().join(', ')] as const,
  );
  return { status: statusCode, statusText: statusMessage, headers: Object.fromEntries(joined) };
}
