import type { PhrasingContent } from 'mdast';
import { Fragment, type Mark, type Node } from '@tiptap/pm/model';

/** Marks whose signs take hold only beside a letter: `**bold **` is no bold text. */
const TIGHT_MARKS = new Set(['bold', 'italic', 'strike']);

/** From the outside in, where two marks have the same length. */
const NESTING = ['link', 'strike', 'italic', 'bold'];

/** The inline content as Markdown can say it: no marked spaces at the ends of marks and lines. */
export function tidyInline(content: Fragment): Fragment {
  const forwards = trimMarks(content.content, 'start');
  const backwards = trimMarks(forwards.toReversed(), 'end').toReversed();
  return trimLineEnds(Fragment.fromArray(backwards));
}

/** A heading has a single line in the form that everybody writes. */
export function inOneLine(content: Fragment): Fragment {
  const nodes = content.content.map((node) => {
    const text = node.type.name === 'hardBreak' ? ' ' : node.text?.replace(/\s*\n\s*/g, ' ');
    return text && text !== node.text ? node.type.schema.text(text, node.marks) : node;
  });
  while (nodes[0]?.text?.trim() === '') nodes.shift();
  const [first, ...rest] = nodes;
  const text = first?.text?.trimStart();
  if (!first || !text || text === first.text) return Fragment.fromArray(nodes);
  return Fragment.fromArray([first.type.schema.text(text, first.marks), ...rest]);
}

/** Takes the marks off the spaces at one end of each marked stretch; nodes come from that end on. */
function trimMarks(nodes: readonly Node[], end: 'start' | 'end'): Node[] {
  let before: readonly Mark[] = [];
  return nodes.flatMap((node) => {
    const text = isVerbatim(node) ? '' : (node.text ?? '');
    const [spaces = ''] = (end === 'start' ? /^\s+/ : /\s+$/).exec(text) ?? [];
    const kept = node.marks.filter(
      (mark) => !spaces || !TIGHT_MARKS.has(mark.type.name) || mark.isInSet(before),
    );
    const isAllSpaces = spaces && spaces === text;
    before = isAllSpaces ? kept : node.marks;
    if (kept.length === node.marks.length) return [node];
    if (isAllSpaces) return [node.mark(kept)];
    const edge = node.type.schema.text(spaces, kept);
    const rest =
      end === 'start' ? node.cut(spaces.length) : node.cut(0, text.length - spaces.length);
    return [edge, rest];
  });
}

/** Nobody sees spaces and line breaks at the end, and Markdown has no plain way to keep them. */
function trimLineEnds(content: Fragment): Fragment {
  const nodes = content.content.map((node) =>
    !isVerbatim(node) && /[ \t]\n/.test(node.text ?? '')
      ? node.type.schema.text((node.text ?? '').replace(/[ \t]+\n/g, '\n'), node.marks)
      : node,
  );
  for (let last = nodes.pop(); last; last = nodes.pop()) {
    if (last.type.name === 'hardBreak') continue;
    const text = isVerbatim(last) ? last.text : last.text?.replace(/\s+$/, '');
    if (text === '') continue;
    nodes.push(text && text !== last.text ? last.type.schema.text(text, last.marks) : last);
    break;
  }
  return Fragment.fromArray(nodes);
}

const hasMark = ({ marks }: Node, name: string) => marks.some(({ type }) => type.name === name);

/** Text in which every character counts. */
const isVerbatim = (node: Node) => hasMark(node, 'literal') || hasMark(node, 'code');

interface TreeOptions {
  /** A table cell has no lines of its own. */
  lineBreak: PhrasingContent;
  /** Whether literal text goes out as it is, or as plain text. */
  keepsLiterals: boolean;
}

/** Nests the marks, which lie side by side in the editor, the longest outermost. */
export function inlineTree(
  nodes: readonly Node[],
  options: TreeOptions,
  open: readonly Mark[] = [],
): PhrasingContent[] {
  const tree: PhrasingContent[] = [];
  for (let index = 0; index < nodes.length;) {
    const node = nodes[index];
    if (!node) break;
    const [mark, length] = longestMark(nodes, index, open);
    if (mark) {
      const children = inlineTree(nodes.slice(index, index + length), options, [...open, mark]);
      tree.push(wrap(mark, children));
    } else {
      tree.push(leaf(node, options));
    }
    index += length;
  }
  return tree;
}

function longestMark(
  nodes: readonly Node[],
  start: number,
  open: readonly Mark[],
): [Mark | undefined, number] {
  let longest: Mark | undefined;
  let longestLength = 0;
  for (const name of NESTING) {
    const mark = nodes[start]?.marks.find(({ type }) => type.name === name);
    if (!mark || mark.isInSet(open)) continue;
    const end = nodes.findIndex((node, index) => index > start && !mark.isInSet(node.marks));
    const length = (end < 0 ? nodes.length : end) - start;
    if (length > longestLength) [longest, longestLength] = [mark, length];
  }
  return [longest, longestLength || 1];
}

function wrap({ type, attrs }: Mark, children: PhrasingContent[]): PhrasingContent {
  if (type.name === 'bold') return { type: 'strong', children };
  if (type.name === 'italic') return { type: 'emphasis', children };
  if (type.name === 'strike') return { type: 'delete', children };
  const { href, title } = attrs as { href: string | null; title?: string | null };
  // Markdown has no links inside of links, and neither has the editor.
  return { type: 'link', url: href ?? '', title, children } as PhrasingContent;
}

function leaf(node: Node, { lineBreak, keepsLiterals }: TreeOptions): PhrasingContent {
  if (node.type.name === 'hardBreak') return lineBreak;
  if (node.type.name === 'image') {
    const { src, alt, title } = node.attrs as Record<'src' | 'alt' | 'title', string | null>;
    return { type: 'image', url: src ?? '', alt, title };
  }
  const value = node.text ?? '';
  if (keepsLiterals && hasMark(node, 'literal')) return { type: 'html', value };
  return hasMark(node, 'code') ? { type: 'inlineCode', value } : { type: 'text', value };
}
