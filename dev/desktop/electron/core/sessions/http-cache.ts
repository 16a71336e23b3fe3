/** One answer as it was received, its body without any encoding. */
export interface StoredAnswer {
  statusCode: number;
  statusMessage: string;
  headers: Record<string, string | string[]>;
  body: Buffer;
  receivedAt: number;
}

/** Larger ones pass by. */
const LARGEST = 1024 * 1024;
/** Without a word of the server, an answer is good for this share of its document's age. */
const SHARE_OF_AGE = 0.1;

const textOf = (headers: StoredAnswer['headers'], name: string): string =>
  [headers[name] ?? ''].flat().join(', ');

function lifetimeOf({ headers, receivedAt }: Omit<StoredAnswer, 'body'>): number {
  const control = textOf(headers, 'cache-control');
  if (/no-store|no-cache/i.test(control)) return 0;
  const seconds = /max-age=(\d+)/i.exec(control)?.[1];
  if (seconds !== undefined) return Number(seconds) * 1000;
  const expires = Date.parse(textOf(headers, 'expires'));
  if (!Number.isNaN(expires)) return expires - receivedAt;
  const changed = Date.parse(textOf(headers, 'last-modified'));
  return Number.isNaN(changed) ? 0 : (receivedAt - changed) * SHARE_OF_AGE;
}

/**
 * What a session has received and may give again without asking, as Chromium's cache does with what
 * the app reads. Only answers that are fresh by themselves are kept; pages have the browser's own.
 */
export class HttpCache {
  readonly #answers = new Map<string, StoredAnswer>();

  fresh(address: string): StoredAnswer | undefined {
    const answer = this.#answers.get(address);
    return answer && Date.now() < answer.receivedAt + lifetimeOf(answer) ? answer : undefined;
  }

  /** Whether the answer's body is worth reading for it. */
  wants(head: Omit<StoredAnswer, 'body'>): boolean {
    const length = Number(head.headers['content-length'] ?? NaN);
    const isFixed = !head.headers['vary'];
    return head.statusCode === 200 && length <= LARGEST && isFixed && lifetimeOf(head) > 0;
  }

  keep(address: string, answer: StoredAnswer): void {
    this.#answers.set(address, answer);
  }

  clear(): void {
    this.#answers.clear();
  }
}
