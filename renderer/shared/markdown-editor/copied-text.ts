import { Slice, type Fragment, type Node } from '@tiptap/pm/model';
import type { EditorView } from '@tiptap/pm/view';
import { linesOf } from './plain-text';

/** Items from the middle of a list keep the numbers that they have there. */
export function keepCopiedNumbers(copied: Slice, { state }: EditorView): Slice {
  const { $from } = state.selection;
  const renumber = (content: Fragment, depth: number): Fragment => {
    const first = content.firstChild;
    if (!first || depth > $from.depth) return content;
    const skipped = first.type.name === 'orderedList' ? $from.index(depth) : 0;
    const attributes = skipped ? { ...first.attrs, start: startOf(first) + skipped } : first.attrs;
    const changed = first.type.create(attributes, renumber(first.content, depth + 1), first.marks);
    return content.replaceChild(0, changed);
  };
  // What all of the selection lies in isn't copied along.
  const depth = $from.depth - copied.openStart + 1;
  return new Slice(renumber(copied.content, depth), copied.openStart, copied.openEnd);
}

/** For programs that take text alone: line by line, with numbers and ticks, and tables by tabs. */
export function copiedText({ content }: Slice): string {
  // A few words out of an item or a cell are those words.
  if (isOneLine(content)) return linesOf(content);
  return content.content.map(textOf).join('\n');
}

function isOneLine({ childCount, firstChild }: Fragment): boolean {
  if (childCount !== 1 || !firstChild) return childCount === 0;
  return firstChild.isInline || firstChild.isTextblock || isOneLine(firstChild.content);
}

function textOf(block: Node): string {
  const { content, type } = block;
  if (block.isTextblock || content.size === 0) return linesOf(content);
  if (type.name === 'tableRow') {
    return content.content.map((cell) => linesOf(cell.content).replace(/\n/g, ' ')).join('\t');
  }
  const lines = content.content.map((child, place) => {
    const marker = markerOf(child, block, place);
    return marker + textOf(child).replaceAll('\n', `\n${' '.repeat(marker.length)}`);
  });
  return lines.join('\n');
}

function markerOf({ type, attrs }: Node, list: Node, place: number): string {
  if (type.name === 'taskItem') return attrs.checked ? '☑ ' : '☐ ';
  if (list.type.name !== 'orderedList') return '';
  return `${startOf(list) + place}${list.attrs.marker === ')' ? ')' : '.'} `;
}

const startOf = ({ attrs }: Node): number => Number(attrs.start ?? 1);
