import http from 'node:http';
import https from 'node:https';
import { PassThrough, Readable, Writable } from 'node:stream';
import type { TLSSocket } from 'node:tls';
import zlib from 'node:zlib';
import { requireReady } from '../app/readiness';
import { isOffline } from '../connection';
import { provesKey, routeOf } from '../host-route';
import { HookedRequest } from './hooked-request';
import type { ReceivedHead } from './hooked-request';
import type { StoredAnswer } from './http-cache';
import { toNetError } from './net-errors';
import { Session } from './session';

/** Large bodies go out in pieces, so that their progress can be told. */
const PIECE = 64 * 1024;
const MOST_REDIRECTS = 20;

export type RequestOptions = Omit<Electron.ClientRequestConstructorOptions, 'session'> & {
  session?: unknown;
};

interface ReceivedMessage extends Readable {
  statusCode: number;
  statusMessage: string;
  httpVersion: string;
  httpVersionMajor: number;
  httpVersionMinor: number;
  headers: Record<string, string | string[]>;
  rawHeaders: string[];
}

/** Headers that the network part writes itself. */
const ownHeaders =
  /^(content-length|host|trailer|te|upgrade|cookie2|keep-alive|transfer-encoding|set-cookie|proxy-.*)$/i;

const redirectCodes = new Set([301, 302, 303, 307, 308]);

/** A stream of its own: Node's message tells more of its end than the app would hear from Electron. */
function decoded(message: http.IncomingMessage): Readable {
  const decoders: Record<string, () => zlib.Gunzip | zlib.Inflate | zlib.BrotliDecompress> = {
    gzip: zlib.createGunzip,
    deflate: zlib.createInflate,
    br: zlib.createBrotliDecompress,
  };
  const decoder = decoders[message.headers['content-encoding'] ?? '']?.();
  return message.pipe(decoder ?? new PassThrough());
}

function addressOf(options: RequestOptions): URL {
  if (options.url) return new URL(options.url);
  const { protocol = 'http:', hostname, host, port, path = '/' } = options;
  return new URL(`${protocol}//${host ?? `${hostname ?? ''}${port ? `:${port}` : ''}`}${path}`);
}

/** One request with a session's cookies, as Electron's `ClientRequest`. */
export class ClientRequest extends Writable {
  chunkedEncoding = false;
  readonly #session: Session;
  readonly #headers = new Map<string, { name: string; value: string | string[] }>();
  readonly #usesCookies: boolean;
  readonly #redirect: 'follow' | 'error' | 'manual';
  readonly #body: Buffer[] = [];
  readonly #mayTakeCached: boolean;
  readonly #mayKeep: boolean;
  #method: string;
  #address: URL;
  #redirects = 0;
  #request: http.ClientRequest | undefined;
  #hooked: HookedRequest | undefined;
  #response: ReceivedMessage | undefined;
  #sent = 0;
  #isStarted = false;
  #isOver = false;
  #follow: (() => void) | undefined;

  constructor(input: RequestOptions | string) {
    super({ autoDestroy: false, emitClose: false, decodeStrings: true });
    requireReady('net module can only be used after app is ready');
    const options = typeof input === 'string' ? { url: input } : input;
    this.#address = addressOf(options);
    if (!/^https?:$/.test(this.#address.protocol))
      throw new Error('ClientRequest only supports http: and https: protocols');
    this.#method = (options.method ?? 'GET').toUpperCase();
    this.#redirect = options.redirect ?? 'follow';
    this.#session =
      (options.session as Session | undefined) ?? Session.fromPartition(options.partition ?? '');
    this.#usesCookies =
      options.credentials === undefined
        ? (options.useSessionCookies ?? false)
        : options.credentials !== 'omit';
    const { cache = 'default' } = options;
    this.#mayTakeCached = /^(default|force-cache|only-if-cached)$/.test(cache);
    this.#mayKeep = cache !== 'no-store';
    for (const [name, value] of Object.entries(options.headers ?? {})) this.#setHeader(name, value);
  }

  setHeader(name: string, value: string): void {
    if (this.#isStarted || this.#body.length > 0)
      throw new Error("Can't set headers after they are sent");
    this.#setHeader(name, value);
  }

  /** Undefined when it was not set, which Electron's type doesn't tell. */
  getHeader(name: string): string {
    return this.#headers.get(name.toLowerCase())?.value as string;
  }

  removeHeader(name: string): void {
    this.#headers.delete(name.toLowerCase());
  }

  getUploadProgress(): Electron.UploadProgress {
    const total = this.#body.reduce((sum, chunk) => sum + chunk.length, 0);
    const active = this.#isStarted && !this.#response && !this.#isOver;
    return { active, started: this.#isStarted, current: this.#sent, total };
  }

  /** Must be called while the "redirect" event runs. */
  followRedirect(): void {
    if (!this.#follow)
      throw new Error('followRedirect() called, but was not waiting for a redirect');
    this.#follow();
  }

  abort(): void {
    if (this.#isOver) return;
    process.nextTick(() => this.emit('abort'));
    this.#end();
  }

  override _write(chunk: Buffer, _encoding: string, done: () => void): void {
    this.#body.push(chunk);
    done();
  }

  override _final(done: () => void): void {
    done();
    this.#start().catch((error: unknown) => this.#fail(toNetError(error)));
  }

  #setHeader(name: string, value: string | string[]): void {
    if (value === undefined || value === null)
      throw new Error(`\`value\` required in setHeader("${name}", value)`);
    if (!/^[\w!#$%&'*+.^`|~-]+$/.test(name)) throw new Error(`Invalid header name: '${name}'`);
    if (/[\0\r\n]/.test(String(value)))
      throw new Error(`Invalid value for header '${name}': '${String(value)}'`);
    this.#headers.set(name.toLowerCase(), { name, value });
  }

  async #start(): Promise<void> {
    for (const { name, value } of this.#headers.values()) {
      const isUpgrade = name.toLowerCase() === 'connection' && value === 'upgrade';
      if (isUpgrade || ownHeaders.test(name)) throw new Error('net::ERR_INVALID_ARGUMENT');
    }
    if (isOffline()) throw new Error('net::ERR_INTERNET_DISCONNECTED');
    const address = this.#address;
    const headers: Record<string, string | string[]> = {
      Host: address.host,
      'User-Agent': this.#session.getUserAgent(),
      'Accept-Encoding': 'gzip, deflate, br',
    };
    if (!headers['User-Agent']) delete headers['User-Agent'];
    for (const { name, value } of this.#headers.values()) headers[name] = value;
    const cookies = this.#usesCookies ? await this.#session.cookies.headerFor(address) : '';
    if (cookies) headers['Cookie'] = cookies;
    const length = this.#body.reduce((sum, chunk) => sum + chunk.length, 0);
    if (!this.chunkedEncoding && (length > 0 || /^(POST|PUT|PATCH)$/.test(this.#method)))
      headers['Content-Length'] = String(length);
    this.#hooked = new HookedRequest(this.#session.webRequest, address.href, this.#method);
    const begun = await this.#hooked.begin(headers);
    if (this.#isOver) return;
    if ('redirectUrl' in begun) return this.#redirectTo(new URL(begun.redirectUrl), 307, {});
    this.#isStarted = true;
    const cached = this.#cachedAnswer(address);
    if (cached) return this.#answerFromCache(cached);
    const isSafe = address.protocol === 'https:';
    const route = isSafe ? routeOf(address) : {};
    const options = {
      method: this.#method,
      headers: begun.headers,
      agent: false as const,
      ...route,
    };
    const request = (isSafe ? https : http).request(address, options);
    this.#request = request;
    if (route.rejectUnauthorized === false) {
      request.once('socket', (socket) =>
        socket.once('secureConnect', () => {
          if (!provesKey(socket as TLSSocket))
            socket.destroy(new Error('net::ERR_CERT_AUTHORITY_INVALID'));
        }),
      );
    }
    request.on('error', (error) => {
      if (request === this.#request) this.#fail(toNetError(error));
    });
    request.on('response', (message) => {
      this.#receive(message, address).catch((error: unknown) => this.#fail(toNetError(error)));
    });
    this.#sendBody(request);
  }

  #sendBody(request: http.ClientRequest): void {
    this.#sent = 0;
    const pieces = this.#body.flatMap((chunk) =>
      Array.from({ length: Math.ceil(chunk.length / PIECE) }, (_, index) =>
        chunk.subarray(index * PIECE, (index + 1) * PIECE),
      ),
    );
    const next = (): void => {
      const piece = pieces.shift();
      if (!piece || request.destroyed) {
        request.end();
        return;
      }
      request.write(piece, () => {
        this.#sent += piece.length;
        next();
      });
    };
    next();
  }

  async #receive(message: http.IncomingMessage, address: URL): Promise<void> {
    const { statusCode = 0, statusMessage = '', headers } = message;
    if (this.#usesCookies && headers['set-cookie'])
      await this.#session.cookies.takeFrom(headers['set-cookie'], address).catch(() => undefined);
    const received = { statusCode, statusMessage, headers: headers as ReceivedHead['headers'] };
    const seenHeaders = await this.#hooked?.receive(received);
    if (this.#isOver) return;
    if (redirectCodes.has(statusCode) && headers.location) {
      message.resume();
      this.#hooked?.redirect(new URL(headers.location, address).href);
      this.#redirectTo(new URL(headers.location, address), statusCode, headers);
      return;
    }
    const body = await this.#kept(decoded(message), { ...received, receivedAt: Date.now() });
    if (this.#isOver) return;
    const response = Object.assign(body, {
      statusCode,
      statusMessage,
      httpVersion: message.httpVersion,
      httpVersionMajor: message.httpVersionMajor,
      httpVersionMinor: message.httpVersionMinor,
      headers: seenHeaders,
      rawHeaders: message.rawHeaders,
    }) as ReceivedMessage;
    message.once('aborted', () => {
      const isCounted = headers['content-length'] !== undefined;
      const reason = isCounted ? 'CONTENT_LENGTH_MISMATCH' : 'INCOMPLETE_CHUNKED_ENCODING';
      this.#fail(new Error(`net::ERR_${reason}`));
    });
    this.#respond(response);
  }

  #respond(response: ReceivedMessage): void {
    this.#response = response;
    this.#hooked?.start();
    response.once('end', () => this.#close());
    this.emit('response', response);
  }

  #cachedAnswer({ href }: URL): StoredAnswer | undefined {
    const { value: wish = '' } = this.#headers.get('cache-control') ?? {};
    const isPlain =
      this.#method === 'GET' && !this.#headers.has('range') && !/no-cache/.test(String(wish));
    return isPlain && this.#mayTakeCached ? this.#session.httpCache.fresh(href) : undefined;
  }

  async #answerFromCache(answer: StoredAnswer): Promise<void> {
    const { statusCode, statusMessage, body } = answer;
    const headers = await this.#hooked?.receive(answer, { fromCache: true });
    if (this.#isOver) return;
    const version = { httpVersion: '1.1', httpVersionMajor: 1, httpVersionMinor: 1 };
    const head = { statusCode, statusMessage, ...version, headers, rawHeaders: [] };
    this.#respond(Object.assign(Readable.from([body]), head) as ReceivedMessage);
  }

  /** Reads an answer that later requests may take; the others stay as they are. */
  async #kept(body: Readable, head: Omit<StoredAnswer, 'body'>): Promise<Readable> {
    const { httpCache } = this.#session;
    if (this.#method !== 'GET' || !this.#mayKeep || !httpCache.wants(head)) return body;
    const chunks: Buffer[] = [];
    for await (const chunk of body) chunks.push(chunk as Buffer);
    const whole = Buffer.concat(chunks);
    httpCache.keep(this.#address.href, { ...head, body: whole });
    return Readable.from([whole]);
  }

  #redirectTo(target: URL, statusCode: number, headers: http.IncomingHttpHeaders): void {
    if (this.#redirect === 'error')
      return this.#fail(new Error("Attempted to redirect, but redirect policy was 'error'"));
    if (++this.#redirects > MOST_REDIRECTS)
      return this.#fail(new Error('net::ERR_TOO_MANY_REDIRECTS'));
    const losesBody = statusCode === 303 || (statusCode < 303 && this.#method === 'POST');
    const method = losesBody ? 'GET' : this.#method;
    let isFollowed = this.#redirect === 'follow';
    this.#follow = () => (isFollowed = true);
    const lists = Object.entries(headers).map(([name, value]) => [name, [value].flat()]);
    this.emit('redirect', statusCode, method, target.href, Object.fromEntries(lists));
    this.#follow = undefined;
    if (this.#isOver) return;
    if (!isFollowed) return this.#fail(new Error('Redirect was cancelled'));
    this.#method = method;
    if (losesBody) this.#body.length = 0;
    if (target.origin !== this.#address.origin) this.removeHeader('Authorization');
    this.#address = target;
    this.#start().catch((error: unknown) => this.#fail(toNetError(error)));
  }

  #fail(error: Error): void {
    if (this.#isOver) return;
    this.#end(error);
  }

  /** The response fails with the request, as long as it isn't complete. */
  #end(error?: Error): void {
    this.#isOver = true;
    if (this.#response && !this.#response.readableEnded) this.#response.destroy(error);
    this.#request?.destroy();
    if (error) {
      this.#hooked?.fail(error);
      this.emit('error', error);
    }
    this.emit('close');
  }

  #close(): void {
    if (this.#isOver) return;
    this.#isOver = true;
    this.#hooked?.complete();
    this.emit('close');
  }
}
