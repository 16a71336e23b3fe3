import { foldText } from '../values/fold-text';

const STARTS_WORD = /[\s\-_/:.(]/;

const isWordStart = (text: string, position: number): boolean =>
  position === 0 || STARTS_WORD.test(text.charAt(position - 1));

/**
 * How well a text answers a query, which has to be folded; -1 when it doesn't. A text that
 * contains the query beats one that merely has its letters in order.
 */
export function fuzzyScore(query: string, text: string): number {
  if (!query) return 0;
  if (!text) return -1;
  const searched = foldText(text);
  const found = searched.indexOf(query);
  if (found < 0) return scatteredScore(query, searched);
  return 1000 - found + (isWordStart(searched, found) ? 200 : 0) + (found === 0 ? 300 : 0);
}

function scatteredScore(query: string, text: string): number {
  let score = 0;
  let next = 0;
  for (const character of query) {
    if (!character.trim()) continue;
    const found = text.indexOf(character, next);
    if (found < 0) return -1;
    if (found === next && next > 0) score += 15;
    if (isWordStart(text, found)) score += 10;
    score -= Math.min(found - next, 10);
    next = found + character.length;
  }
  return Math.max(score, 1);
}
