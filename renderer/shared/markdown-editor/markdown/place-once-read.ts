import type { Node } from '@tiptap/pm/model';
import { isBlank } from './block-spacing';

/** A place that Markdown never has. */
const GONE = '\0';
/** Also not kept: blanks at the ends of lines, where nobody sees them. */
const DROPPED = /[ \t]+(?=\n)|\0|[\s\0]+$/g;
const DROPPED_IN_HEADING = /^\s+|\0|[\s\0]+$/g;

/** Where a place of the document will be when its Markdown is read again. */
export function placeOnceRead(document: Node, place: number): number {
  let dropped = 0;
  document.nodesBetween(0, Math.min(place, document.content.size), (node, start, parent, index) => {
    if (parent && isUnsaid(parent, index)) {
      dropped += Math.min(place - start, node.nodeSize);
      return false;
    }
    if (/^table(Cell|Header)$/.test(node.type.name)) {
      const lines = node.content.content.map(signsOf);
      // Its paragraphs become lines of one.
      dropped += droppedBefore(lines.join(`\v${GONE}`), DROPPED, place - start - 2);
      return false;
    }
    if (!node.isTextblock) return true;
    const pattern = node.type.name === 'heading' ? DROPPED_IN_HEADING : DROPPED;
    if (!node.type.spec.code) dropped += droppedBefore(signsOf(node), pattern, place - start - 1);
    return false;
  });
  return place - dropped;
}

/** Empty paragraphs at either end of a quote or a list's item. */
function isUnsaid({ type, content: { content: blocks } }: Node, index: number): boolean {
  const block = blocks[index];
  if (!/^blockquote$|Item$/.test(type.name) || !block || !isBlank(block)) return false;
  const said = blocks.find((other) => !isBlank(other));
  if (!said) return index > 0;
  if (index > blocks.indexOf(said)) return blocks.slice(index).every(isBlank);
  // An item begins with a paragraph in any case.
  const isNeeded = type.name === 'listItem' && said.type.name !== 'paragraph';
  return index > 0 || !(isNeeded || type.name === 'taskItem');
}

function droppedBefore(signs: string, pattern: RegExp, offset: number): number {
  let count = 0;
  for (const { index, 0: gone } of signs.matchAll(pattern)) {
    count += Math.min(gone.length, Math.max(0, offset - index));
  }
  return count;
}

/** A sign for each place in a line. */
const signsOf = ({ content }: Node): string =>
  content.content
    .map((node) => {
      if (node.type.name === 'hardBreak') return '\v';
      const isVerbatim = node.marks.some(({ type }) => ['literal', 'code'].includes(type.name));
      return node.text && !isVerbatim ? node.text : 'x'.repeat(node.nodeSize);
    })
    .join('');
