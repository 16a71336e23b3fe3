/** What a short word in a subtask's name can set; "/" lists them all. */
export type TriggerKind = 'actions' | 'assignees' | 'dates' | 'estimate' | 'tags' | 'priority';

export interface SubtaskTrigger {
  kind: TriggerKind;
  /** The character that begins the word. */
  key: string;
  /** The word, from its key to the caret. */
  matchedText: string;
  lengthBefore: number;
  /** A word never reaches past the caret. */
  lengthAfter: 0;
}

/** Letters of most scripts, digits and "_"; accents count, emoji don't. */
const WORD = '[\\w\\u00c0-\\u1fff\\u2c00-\\ud7ff]';

const WORDS: readonly [kind: TriggerKind, key: string, word: string][] = [
  ['actions', '/', `/${WORD}*`],
  ['assignees', '@', `@${WORD}*`],
  ['dates', '[', '\\[[\\w:/.-]*'],
  ['estimate', '~', '~[\\w:.,]*'],
  ['tags', '#', `#${WORD}*`],
  ['priority', '!', `!{1,3}${WORD}*`],
];

const TRIGGERS = WORDS.map(([kind, key, word]) => ({
  kind,
  key,
  atEnd: new RegExp(`(?:^|\\s)(${word})$`),
}));

const PEOPLE_WORD = new RegExp(`^@${WORD}+$`);
const TAG_WORD = new RegExp(`^#${WORD}+$`);

export const isPeopleWord = (word: string): boolean => PEOPLE_WORD.test(word);
export const isTagWord = (word: string): boolean => TAG_WORD.test(word);

/**
 * The shortcut that is being typed: a word of its own that ends at the caret. Without a caret, the end
 * of the text is meant.
 */
export function findSubtaskTrigger(text: string, caret?: number | null): SubtaskTrigger | null {
  const end = typeof caret === 'number' && Number.isInteger(caret) ? Math.max(0, caret) : undefined;
  const before = text.slice(0, end);
  if (/^\S/.test(text.slice(before.length))) return null;
  for (const { kind, key, atEnd } of TRIGGERS) {
    const matchedText = atEnd.exec(before)?.[1];
    if (matchedText === undefined) continue;
    return { kind, key, matchedText, lengthBefore: matchedText.length, lengthAfter: 0 };
  }
  return null;
}
