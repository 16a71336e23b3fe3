import type { Readable, Writable } from 'node:stream';
import { ChannelEvents, TargetGone } from './channel';
import type { PageChannel } from './channel';

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

interface Waiting {
  method: string;
  sessionId: string | undefined;
  text: string;
  attempts: number;
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

/** What a command speaks of has ended meanwhile: a page, its frame or script context, a request. */
const isGone =
  /not found|closed|not attached|No target|Cannot find context|Invalid InterceptionId/i;

/** The browser refuses commands for the moment in which one document takes another's place. */
const isBetweenDocuments = (reason: string): boolean =>
  reason.startsWith('Not attached to an active page');
const MOST_ATTEMPTS = 1000;
const ATTEMPT_PAUSE_MS = 2;

/** The pipe that Chromium opens for its starter: JSON messages, a zero byte after each. */
export class DevToolsPipe {
  readonly browser: PageChannel = this.#channel(undefined);
  readonly #output: Writable;
  readonly #waiting = new Map<number, Waiting>();
  readonly #events = new Map<string | undefined, ChannelEvents>();
  #lastId = 0;
  #rest: Buffer[] = [];
  readonly #unread: string[] = [];
  #takesTurns = false;
  /** A browser that never answers didn't start: that is told once, and not by each command. */
  #hasAnswered = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    output.on('error', () => this.#dropAll());
    input.on('error', () => this.#dropAll());
    input.on('close', () => {
      this.readRest();
      this.#dropAll();
    });
    input.on('data', (chunk: Buffer) => this.#take(chunk));
  }

  session(sessionId: string): PageChannel {
    return this.#channel(sessionId);
  }

  /** The target of this session is gone: what it owes will never come. */
  dropSession(sessionId: string): void {
    this.#events.delete(sessionId);
    this.#drop((waiting) => waiting.sessionId === sessionId);
  }

  #channel(sessionId: string | undefined): PageChannel {
    return {
      send: (method, params) => this.#send(method, params, sessionId),
      on: (event, listener) => {
        const events = this.#events.get(sessionId) ?? new ChannelEvents();
        this.#events.set(sessionId, events);
        return events.add(event, listener);
      },
      close: () => {
        if (sessionId) this.browser.send('Target.detachFromTarget', { sessionId }).catch(() => {});
      },
    };
  }

  #send<Result>(method: string, params = {}, sessionId: string | undefined): Promise<Result> {
    if (!this.#output.writable && this.#hasAnswered) return Promise.reject(new TargetGone(method));
    const id = ++this.#lastId;
    return new Promise<Result>((resolve, reject) => {
      const text = `${JSON.stringify({ id, method, params, sessionId })}\0`;
      this.#waiting.set(id, { method, sessionId, text, attempts: 1, resolve, reject });
      if (this.#output.writable) this.#output.write(text);
    });
  }

  #take(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#rest.push(chunk.subarray(start, end));
      const text = Buffer.concat(this.#rest).toString('utf8');
      this.#rest = [];
      start = end + 1;
      this.#unread.push(text);
    }
    if (start < chunk.length) this.#rest.push(chunk.subarray(start));
    this.#readNext();
  }

  /**
   * Messages come many at once, and each has a turn of its own: as with Electron, the app's promises go
   * on between two events.
   */
  #readNext(): void {
    if (this.#takesTurns) return;
    const text = this.#unread.shift();
    if (this.#unread.length > 0) {
      this.#takesTurns = true;
      setImmediate(() => {
        this.#takesTurns = false;
        this.#readNext();
      });
    }
    if (text !== undefined) this.#receive(JSON.parse(text) as Message);
  }

  /** What has come already, before the end of this process. */
  readRest(): void {
    for (const text of this.#unread.splice(0)) this.#receive(JSON.parse(text) as Message);
  }

  #receive(message: Message): void {
    this.#hasAnswered = true;
    if (message.method) {
      this.#events.get(message.sessionId)?.raise(message.method, message.params);
      return;
    }
    const { id = 0 } = message;
    const waiting = this.#waiting.get(id);
    if (!waiting) return;
    if (isBetweenDocuments(message.error?.message ?? '') && waiting.attempts < MOST_ATTEMPTS) {
      waiting.attempts += 1;
      setTimeout(() => {
        if (this.#waiting.has(id)) this.#output.write(waiting.text);
      }, ATTEMPT_PAUSE_MS);
      return;
    }
    this.#waiting.delete(id);
    if (!message.error) {
      waiting.resolve(message.result as never);
      return;
    }
    const reason = `${waiting.method}: ${message.error.message}`;
    waiting.reject(isGone.test(reason) ? new TargetGone(reason) : new Error(reason));
  }

  #dropAll(): void {
    if (this.#hasAnswered) this.#drop(() => true);
  }

  #drop(concerns: (waiting: Waiting) => boolean): void {
    for (const [id, waiting] of this.#waiting) {
      if (!concerns(waiting)) continue;
      this.#waiting.delete(id);
      waiting.reject(new TargetGone(waiting.method));
    }
  }
}
