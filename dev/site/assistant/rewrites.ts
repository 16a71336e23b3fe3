const SPELLING: [RegExp, string][] = [
  [/\bteh\b/g, 'the'],
  [/\brecieve/g, 'receive'],
  [/\bseperate/g, 'separate'],
  [/\bdefinately\b/g, 'definitely'],
  [/\btommorow\b/g, 'tomorrow'],
  [/\bi\b/g, 'I'],
];

const LONG_WORDS: [RegExp, string][] = [
  [/\butili[sz]e/gi, 'use'],
  [/\bin order to\b/gi, 'to'],
  [/\bat this point in time\b/gi, 'now'],
  [/\bcommence/gi, 'start'],
  [/\badditionally\b/gi, 'also'],
];

function replaceAll(text: string, pairs: [RegExp, string][]): string {
  return pairs.reduce(
    (result, [pattern, replacement]) => result.replace(pattern, replacement),
    text,
  );
}

function corrected(text: string): string {
  return replaceAll(text, SPELLING)
    .replace(/ {2,}/g, ' ')
    .replace(/ +([,.;!?])/g, '$1')
    .replace(/(^|[.!?]\s+|\n)(\p{Ll})/gu, (_all, before: string, letter: string) => {
      return before + letter.toUpperCase();
    });
}

function summarized(text: string): string {
  const sentences = text.replace(/\s+/g, ' ').match(/[^.!?]+[.!?]*/g) ?? [];
  return sentences.slice(0, 2).join('').trim();
}

/** What each choice of "improve this text" does. */
const REWRITES: Record<string, (text: string) => string> = {
  'make-it-better': (text) => replaceAll(corrected(text), LONG_WORDS),
  'fix-spelling-and-grammar': corrected,
  simplify: (text) => replaceAll(text, LONG_WORDS),
  summarize: summarized,
};

export function rewrite(option: string, text: string): string | undefined {
  return REWRITES[option]?.(text);
}
