import type { IncomingHttpHeaders } from 'node:http';
import { matchesPath } from './path-match';

/** A request as it arrived, for tests that count requests or look for a stray one. */
export interface LoggedRequest {
  /** Position among all requests since the start or the last reset, from 1. */
  order: number;
  /** Service's time of arrival. */
  at: string;
  method: string;
  host: string;
  path: string;
  /** Parameters in the order sent. */
  query: [string, string][];
  headers: IncomingHttpHeaders;
  /** Text of the body; of a long one the beginning. */
  body: string;
  bodySize: number;
  /** Address of the person behind the cookie or token; undefined = nobody signed in. */
  account?: string;
}

export interface RequestFilter {
  method?: string;
  host?: string;
  /** Whole path; "*" stands for any text. */
  path?: string;
  account?: string;
  /** Only requests after this position. */
  after?: number;
}

export const KEPT_BODY_BYTES = 256 * 1024;
/** A site that runs all day forgets the oldest requests. */
const KEPT_REQUESTS = 5000;

interface Waiter {
  filter: RequestFilter;
  count: number;
  done: () => void;
}

export class RequestLog {
  private entries: LoggedRequest[] = [];
  private lastOrder = 0;
  private waiters: Waiter[] = [];

  add(entry: Omit<LoggedRequest, 'order' | 'body'> & { bytes: Buffer }): void {
    const { bytes, ...rest } = entry;
    this.entries.push({
      ...rest,
      order: ++this.lastOrder,
      body: bytes.toString('utf8', 0, KEPT_BODY_BYTES),
    });
    if (this.entries.length > KEPT_REQUESTS) this.entries.shift();
    const ready = this.waiters.filter(({ filter, count }) => this.find(filter).length >= count);
    this.waiters = this.waiters.filter((waiter) => !ready.includes(waiter));
    for (const waiter of ready) waiter.done();
  }

  find(filter: RequestFilter): LoggedRequest[] {
    return this.entries.filter(
      (entry) =>
        (filter.method === undefined || entry.method === filter.method) &&
        (filter.host === undefined || entry.host === filter.host) &&
        (filter.account === undefined || entry.account === filter.account) &&
        (filter.after === undefined || entry.order > filter.after) &&
        (filter.path === undefined || matchesPath(filter.path, entry.path)),
    );
  }

  /** Answers once that many requests fit, or when the time has passed. */
  async waitFor(filter: RequestFilter, count: number, withinMs: number): Promise<LoggedRequest[]> {
    if (this.find(filter).length < count) {
      await new Promise<void>((resolve) => {
        const waiter: Waiter = { filter, count, done: () => finish() };
        const timeout = setTimeout(() => finish(), withinMs);
        const finish = (): void => {
          clearTimeout(timeout);
          this.waiters = this.waiters.filter((other) => other !== waiter);
          resolve();
        };
        this.waiters.push(waiter);
      });
    }
    return this.find(filter);
  }

  clear(): void {
    this.entries = [];
    this.lastOrder = 0;
  }
}
