/** The text without white space around it; a longer one ends in "…" after so many characters. */
export function cutText(text: string, length: number): string {
  const trimmed = text.trim();
  return trimmed.length > length ? `${trimmed.slice(0, length).trimEnd()}…` : trimmed;
}
