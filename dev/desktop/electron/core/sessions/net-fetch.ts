import { Readable } from 'node:stream';
import { ClientRequest } from './client-request';
import type { Session } from './session';

const bodiless = new Set([204, 205, 304]);

/** `fetch` through a session, with its cookies. */
export async function fetchInSession(
  session: Session,
  input: string | Request,
  options?: RequestInit,
): Promise<Response> {
  const wanted = new Request(input, options);
  const body = wanted.body ? Buffer.from(await wanted.arrayBuffer()) : undefined;
  wanted.signal.throwIfAborted();
  return new Promise((resolve, reject) => {
    const request = new ClientRequest({
      session,
      url: wanted.url,
      method: wanted.method,
      headers: Object.fromEntries(wanted.headers),
      credentials: wanted.credentials,
      redirect: wanted.redirect,
      cache: wanted.cache,
    });
    wanted.signal.addEventListener('abort', () => {
      request.abort();
      reject(wanted.signal.reason as Error);
    });
    request.on('error', reject);
    request.on('response', (message: Electron.IncomingMessage & Readable) => {
      const { statusCode: status, statusMessage: statusText } = message;
      const headers = new Headers();
      for (const [name, value] of Object.entries(message.headers))
        for (const single of [value].flat()) headers.append(name, single);
      const hasBody = wanted.method !== 'HEAD' && !bodiless.has(status);
      const content = hasBody ? (Readable.toWeb(message) as ReadableStream) : null;
      if (!content) message.resume();
      resolve(new Response(content, { status, statusText, headers }));
    });
    request.end(body);
  });
}
