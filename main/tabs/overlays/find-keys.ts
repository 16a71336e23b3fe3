import { commandLetter } from '@common/keys/command-letter';
import type { Input } from 'electron';

export type FindKey = 'escape' | 'find' | 'next' | 'previous';

type KeyPress = Pick<Input, 'type' | 'key' | 'code' | 'shift' | 'control' | 'meta' | 'alt'>;

/** What a key press means for the find bar; null for those that belong to the page. */
export function findKeyOf(input: KeyPress, isMac: boolean): FindKey | null {
  const { type, key, shift, control, meta, alt } = input;
  if (type !== 'keyDown') return null;
  const step = shift ? 'previous' : 'next';
  if (key === 'Escape') return 'escape';
  if (key === 'F3') return step;
  const isChord = (isMac ? meta : control) && !alt;
  if (!isChord) return null;
  const letter = commandLetter(input);
  if (letter === 'g') return step;
  return letter === 'f' && !shift ? 'find' : null;
}
