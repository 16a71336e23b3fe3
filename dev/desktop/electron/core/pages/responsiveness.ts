import type { EventEmitter } from 'node:events';

/** How long a page may leave a click or a key without an answer. */
const INPUT_LIMIT_MS = 15_000;

/** Tells when a page hangs, and when it answers again. */
export class Responsiveness {
  readonly #events: EventEmitter;
  #hangs = false;

  constructor(events: EventEmitter) {
    this.#events = events;
  }

  /** Hands on the page's answer. */
  async watch<Answer>(asked: Promise<Answer>, limit = INPUT_LIMIT_MS): Promise<Answer> {
    const timer = setTimeout(() => this.set(true), limit).unref();
    try {
      return await asked;
    } finally {
      clearTimeout(timer);
      this.set(false);
    }
  }

  set(hangs: boolean): void {
    if (hangs === this.#hangs) return;
    this.#hangs = hangs;
    this.#events.emit(hangs ? 'unresponsive' : 'responsive');
  }
}
