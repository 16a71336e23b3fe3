/** What a description in markup says. A single line break stays. */
export function plainText(markup: string): string {
  return markup
    .replace(/<[^>]*>/g, ' ')
    .replace(/&#?\w+;/g, characterOf)
    .replace(/\s{2,}|\u00a0/g, ' ')
    .trim();
}

/** "&amp;" as "&". Not "&lt;": the text is read once more when it has been edited, and would lose what follows. */
function characterOf(code: string): string {
  // An invitation can have hundreds, and a document for each would hold up the day.
  const element = document.createElement('span');
  element.innerHTML = code;
  return element.textContent === '<' ? code : element.textContent;
}

/** A text too long to show, without the word that the cut goes through, and with the ending. */
export function cutAtWord(text: string, length: number, ending: string): string {
  if (text.length <= length) return text;
  return text.slice(0, length).replace(/,?\s+\S*$/, '') + ending;
}
