import { isTyped, type KeyPress } from '@main/shared/typed-key';

/** Whoever still waits by then types for something else. */
const LIMIT_MS = 10_000;

/**
 * What somebody types on the way to an overlay. Its page may have to load first, and until it has the
 * keyboard the keys would go to the page below.
 */
export class EarlyKeys {
  #keys: string[] | null = null;
  #limit: NodeJS.Timeout | undefined;

  /** From now on the keys are meant for the overlay. */
  expect(): void {
    this.#keys ??= [];
    clearTimeout(this.#limit);
    this.#limit = setTimeout(() => this.take(), LIMIT_MS);
  }

  /** Answers whether it took the key. */
  keep(press: KeyPress): boolean {
    if (!this.#keys || !isTyped(press)) return false;
    this.#keys.push(press.key);
    return true;
  }

  /** Gives what was typed so far, and waits on. */
  drain(): string[] {
    return this.#keys?.splice(0) ?? [];
  }

  /** Ends the wait, and gives what was typed meanwhile. */
  take(): string[] {
    const keys = this.#keys ?? [];
    this.#keys = null;
    clearTimeout(this.#limit);
    return keys;
  }
}
