/** What a description in markup says. A single line break stays. */
export function plainText(markup: string): string {
  return markup
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s{2,}/g, ' ')
    .trim();
}

/** A text too long to show, without the word that the cut goes through, and with the ending. */
export function cutAtWord(text: string, length: number, ending: string): string {
  if (text.length <= length) return text;
  return text.slice(0, length).replace(/,?\s+\S*$/, '') + ending;
}
