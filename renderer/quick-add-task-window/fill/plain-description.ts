/**
 * Makes the images in a text of the AI plain text. Showing one would ask a server that the AI, or
 * whoever wrote the text it read, has chosen.
 */
export const withoutImageMarkup = (markdown: string): string => markdown.replaceAll('![', '!\\[');

const CODE_BLOCK = /```[^]*?```/g;
const IMAGE = /!\[[^\]]*\]\([^)]*\)/g;
const LINK = /\[([^\]]*)\]\([^)]*\)/g;
const HTML_TAG = /<\/?[a-z][^>]*>/gi;
const LINE_MARKS = [/^ {0,3}#{1,6}\s+/gm, /^\s*>+ ?/gm, /^\s*(?:[-*+]|\d{1,3}[.)])\s+/gm];
const TEXT_MARKS = /\*\*|__|~~|`/g;

/** A description as plain text in one line. */
export function plainDescription(markdown: string): string {
  const text = markdown
    .replace(CODE_BLOCK, ' ')
    .replace(IMAGE, ' ')
    .replace(LINK, '$1')
    .replace(HTML_TAG, ' ');
  return LINE_MARKS.reduce((rest, mark) => rest.replace(mark, ''), text)
    .replace(TEXT_MARKS, '')
    .replace(/\s+/g, ' ')
    .trim();
}
