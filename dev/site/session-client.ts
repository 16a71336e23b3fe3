import type { IncomingHttpHeaders } from 'node:http';
import { request } from 'node:https';

export interface SiteAnswer {
  status: number;
  reason: string;
  headers: IncomingHttpHeaders;
  /** Read from JSON where the answer says that it is; else the text. */
  body: unknown;
  bytes: Buffer;
}

interface SentBody {
  body: string | Buffer;
  contentType: string;
}

/** Somebody who uses the site over HTTPS: the person of a cookie, or a visitor without one. */
export class SiteSession {
  constructor(
    private readonly port: number,
    readonly host: string,
    private readonly headers: Record<string, string> = {},
  ) {}

  get(path: string, query: Record<string, string | number> = {}): Promise<SiteAnswer> {
    const parameters = Object.entries(query).map(([name, value]) => [name, String(value)]);
    const search = new URLSearchParams(parameters).toString();
    return this.send('GET', search ? `${path}?${search}` : path);
  }

  post(path: string, body?: object): Promise<SiteAnswer> {
    return this.send('POST', path, json(body));
  }

  put(path: string, body?: object): Promise<SiteAnswer> {
    return this.send('PUT', path, json(body));
  }

  patch(path: string, body: object): Promise<SiteAnswer> {
    return this.send('PATCH', path, json(body));
  }

  delete(path: string): Promise<SiteAnswer> {
    return this.send('DELETE', path);
  }

  /** Fails when the connection ends before the whole answer has come. */
  send(method: string, path: string, sent?: SentBody): Promise<SiteAnswer> {
    return new Promise((resolve, reject) => {
      const outgoing = request(
        {
          host: '127.0.0.1',
          port: this.port,
          servername: this.host,
          // The certificate is the site's own; there is nobody else on the loopback address.
          rejectUnauthorized: false,
          agent: false,
          method,
          path,
          headers: {
            Host: this.host,
            ...this.headers,
            ...(sent && {
              'Content-Type': sent.contentType,
              'Content-Length': String(Buffer.byteLength(sent.body)),
            }),
          },
        },
        (incoming) => {
          const chunks: Buffer[] = [];
          incoming.on('data', (chunk: Buffer) => chunks.push(chunk));
          incoming.on('error', reject);
          incoming.on('end', () => {
            const bytes = Buffer.concat(chunks);
            const isJson = incoming.headers['content-type']?.includes('application/json');
            resolve({
              status: incoming.statusCode ?? 0,
              reason: incoming.statusMessage ?? '',
              headers: incoming.headers,
              body: isJson ? JSON.parse(bytes.toString()) : bytes.toString(),
              bytes,
            });
          });
        },
      );
      outgoing.on('error', reject);
      outgoing.end(sent?.body);
    });
  }
}

function json(body: object | undefined): SentBody | undefined {
  return body && { body: JSON.stringify(body), contentType: 'application/json' };
}
