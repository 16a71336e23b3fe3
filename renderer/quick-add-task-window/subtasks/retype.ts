/** Puts a text in the place of what is selected, with the caret behind it, as a paste does. */
export function insertText(field: HTMLInputElement, text: string): void {
  const { value } = field;
  const start = field.selectionStart ?? value.length;
  const caret = start + text.length;
  retype(field, value.slice(0, start) + text + value.slice(field.selectionEnd ?? start));
  field.setSelectionRange(caret, caret);
}

/**
 * Gives the focused field another text as if it was typed. Set by a script, it would take away what the
 * user can undo.
 */
export function retype(field: HTMLInputElement, text: string): void {
  const { value } = field;
  if (value === text) return;
  const shorter = Math.min(value.length, text.length);
  let start = 0;
  while (start < shorter && value[start] === text[start]) start += 1;
  let end = 0;
  while (end < shorter - start && value.at(-1 - end) === text.at(-1 - end)) end += 1;
  field.setSelectionRange(start, value.length - end);
  // Deprecated, so it may be gone one day, but nothing else writes into the history of a text field.
  if ('execCommand' in document) {
    document.execCommand('insertText', false, text.slice(start, text.length - end));
  }
  if (field.value !== text) field.value = text;
}
