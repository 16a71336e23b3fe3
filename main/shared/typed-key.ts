import type { Input } from 'electron';

const MODIFIERS: ReadonlySet<string> = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']);

export type KeyPress = Pick<Input, 'type' | 'key' | 'control' | 'alt' | 'meta'>;

/** Writes a character or moves within the page, as against the commands of the window. */
export function isTyped({ type, key, control, alt, meta }: KeyPress): boolean {
  if (type !== 'keyDown' || MODIFIERS.has(key)) return false;
  // Many layouts write with Control and Alt together.
  const writesByBoth = key.length === 1 && control && alt;
  return writesByBoth || !(control || alt || meta);
}
