import { createHash } from 'node:crypto';

const SEEN_LIMIT = 100;

/** Links that need no offer any more, as digests: what people copy is nobody's business. */
export class SeenLinks {
  /** The oldest first. */
  readonly #digests = new Set<string>();

  add(link: string): void {
    const digest = digestOf(link);
    this.#digests.delete(digest);
    this.#digests.add(digest);
    const [oldest = ''] = this.#digests;
    if (this.#digests.size > SEEN_LIMIT) this.#digests.delete(oldest);
  }

  has(link: string): boolean {
    return this.#digests.has(digestOf(link));
  }
}

const digestOf = (link: string): string => createHash('sha256').update(link).digest('hex');
