import { foldText } from '@common/values/fold-text';
import type { DropdownOption } from './dropdown-options';

type KeyPress = Pick<KeyboardEvent, 'key' | 'timeStamp' | 'ctrlKey' | 'metaKey' | 'altKey'>;

/** Milliseconds; a longer pause begins a new word. */
const PAUSE = 1000;

export function isTyped({ key, ctrlKey, metaKey, altKey }: KeyPress): boolean {
  return key.length === 1 && !ctrlKey && !metaKey && !altKey;
}

/**
 * Finds options by their first letters, as they are typed. The same letter again goes on to the next
 * option that begins with it. Undefined when the key isn't part of a word.
 */
export function createTypeAhead() {
  let word = '';
  let lastPress = -Infinity;

  return (
    options: readonly DropdownOption[],
    highlighted: number,
    press: KeyPress,
  ): number | undefined => {
    if (press.timeStamp - lastPress > PAUSE) word = '';
    // No word begins with a blank.
    if (!isTyped(press) || (press.key === ' ' && !word)) return undefined;
    lastPress = press.timeStamp;
    word += press.key.toLowerCase();

    const first = word.charAt(0);
    const isOneLetter = word === first.repeat(word.length);
    const wanted = foldText(isOneLetter ? first : word);
    const matches = options.flatMap(({ isDisabled, searchText }, position) =>
      !isDisabled && searchText.startsWith(wanted) ? [position] : [],
    );
    const start = isOneLetter ? highlighted + 1 : highlighted;
    return matches.find((position) => position >= start) ?? matches[0] ?? highlighted;
  };
}
