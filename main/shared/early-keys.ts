import type { Input } from 'electron';

/** Whoever still waits by then types for something else. */
const LIMIT_MS = 10_000;

const MODIFIERS: ReadonlySet<string> = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']);

type KeyPress = Pick<Input, 'type' | 'key' | 'control' | 'alt' | 'meta'>;

/** Writes a character or moves within the page, as against the commands of the window. */
function isTyped({ type, key, control, alt, meta }: KeyPress): boolean {
  if (type !== 'keyDown' || MODIFIERS.has(key)) return false;
  // Many layouts write with Control and Alt together.
  const writesByBoth = key.length === 1 && control && alt;
  return writesByBoth || !(control || alt || meta);
}

/**
 * What somebody types on the way to an overlay or a window. Its page may have to load first, and until it has
 * the keyboard the keys would go to the page before it.
 */
export class EarlyKeys {
  #keys: string[] | null = null;
  #limit: NodeJS.Timeout | undefined;

  /** From now on the keys are meant for what is to come. */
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
