/**
 * The letter that a command key has on the keyboard, empty for other keys. Layouts without Latin letters
 * have the command where a Latin keyboard has the letter. On others that place can be another letter, or
 * a comma (Dvorak, French), which has its own meaning.
 */
export function commandLetter({ key, code }: { key: string; code: string }): string {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  if (/^[,.?]$/.test(key)) return '';
  return /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase() ?? '';
}
