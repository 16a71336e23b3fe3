const MOST_KEYWORDS = 5;
const LONGEST_KEYWORD = 40;
const WORD = /[\p{L}\p{N}][\p{L}\p{N}'’_-]*/gu;

/** Words that tell nothing of a task's name. */
const KEYWORD_STOP_WORDS = new Set(
  (
    'a an the and or of for on in at to with my our me is task tasks todo item items due this that ' +
    'week today tomorrow find show about thing one log time logged project list'
  ).split(' '),
);

/** Names are compared without regard to case and spacing, in Turkish too: no locale's rules. */
export const normalizeName = (name: string): string =>
  name.trim().replace(/\s+/g, ' ').toLowerCase();

/** The first few words that may stand in a task's name, in lower case. */
export function extractKeywords(texts: readonly string[]): string[] {
  const words = texts.flatMap((text) => text.toLowerCase().match(WORD) ?? []);
  const telling = words.filter(
    (word) => word.length <= LONGEST_KEYWORD && !KEYWORD_STOP_WORDS.has(word),
  );
  return [...new Set(telling)].slice(0, MOST_KEYWORDS);
}
