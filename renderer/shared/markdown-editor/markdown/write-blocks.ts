import type { Node } from '@tiptap/pm/model';
import type { BlockContent, List, ListItem } from 'mdast';
import { defaultHandlers, toMarkdown, type Handle, type Options } from 'mdast-util-to-markdown';
import { isBlank, needBlankLineBetween } from './block-spacing';
import { writeCell, writeLine, type WritingContext } from './write-line';

declare module 'mdast' {
  interface Data {
    /** The block's text, written already. */
    markdown?: string;
    /** Between it and the block before. */
    blankLinesBefore?: number;
    /** What a list's items begin with. */
    marker?: string | null;
  }
}

const asWritten: Handle = (node: BlockContent) => node.data?.markdown ?? '';

const OPTIONS: Options = {
  bullet: '-',
  rule: '-',
  join: [
    (_left, right, parent) =>
      parent.type === 'list' ? Number(parent.spread) : right.data?.blankLinesBefore,
  ],
  handlers: {
    heading: asWritten,
    table: asWritten,
    paragraph: (node: BlockContent, parent) => {
      const item = parent?.type === 'listItem' && parent.children[0] === node ? parent : undefined;
      const box = typeof item?.checked !== 'boolean' ? '' : item.checked ? '[x] ' : '[ ] ';
      return `${box}${node.data?.markdown ?? ''}`.trimEnd();
    },
    list: (...[node, parent, state, info]: Parameters<typeof defaultHandlers.list>) => {
      const { bullet, bulletOrdered } = state.options;
      const marker = node.data?.marker ?? undefined;
      if (node.ordered) state.options.bulletOrdered = marker === ')' ? ')' : '.';
      else state.options.bullet = marker === '*' || marker === '+' ? marker : '-';
      const markdown = defaultHandlers.list(node, parent, state, info);
      Object.assign(state.options, { bullet, bulletOrdered });
      return markdown;
    },
  },
};

/** The Markdown of a top-level block; a list's items begin with the marker. */
export function writeBlock(context: WritingContext, node: Node, marker?: string): string {
  if (node.isTextblock && node.type.name !== 'codeBlock') return writeLine(context, node);
  const block = toBlock(context, node);
  if (block.type === 'list') block.data = { ...block.data, marker };
  return toMarkdown(block, OPTIONS).replace(/\n$/, '');
}

function toBlock(context: WritingContext, node: Node): BlockContent {
  switch (node.type.name) {
    case 'heading':
      return {
        type: 'heading',
        depth: 1,
        children: [],
        data: { markdown: writeLine(context, node) },
      };
    case 'codeBlock': {
      const { language: lang, meta } = node.attrs as Record<'language' | 'meta', string | null>;
      return { type: 'code', lang, meta, value: node.textContent };
    }
    case 'blockquote':
      return { type: 'blockquote', children: toFlow(context, node) };
    case 'horizontalRule':
      return { type: 'thematicBreak' };
    case 'table':
      return { type: 'table', children: [], data: { markdown: writeTable(context, node) } };
    case 'bulletList':
    case 'taskList':
    case 'orderedList':
      return toList(context, node);
    default:
      return { type: 'paragraph', children: [], data: { markdown: writeLine(context, node) } };
  }
}

/** Empty paragraphs between two blocks become blank lines; those at either end say nothing. */
function toFlow(context: WritingContext, { content }: Node, isTight = false): BlockContent[] {
  const blocks: BlockContent[] = [];
  let empty = 0;
  let previous: Node | undefined;
  for (const node of content.content) {
    if (isBlank(node)) {
      empty += 1;
      continue;
    }
    const block = toBlock(context, node);
    const isClose = isTight && !empty && previous && !needBlankLineBetween(previous, node);
    block.data = { ...block.data, blankLinesBefore: isClose ? 0 : empty + 1 };
    blocks.push(block);
    previous = node;
    empty = 0;
  }
  return blocks;
}

function toList(context: WritingContext, node: Node): List {
  const { loose, marker, start } = node.attrs as {
    loose: boolean;
    marker: string | null;
    start?: number;
  };
  const items = node.content.content.map((item): ListItem => {
    const isTask = item.type.name === 'taskItem';
    const checked = isTask ? !!item.attrs.checked : undefined;
    const children = toFlow(context, item, !loose);
    // A checkbox needs its paragraph, however empty.
    if (isTask && isBlank(item.child(0))) children.unshift(toBlock(context, item.child(0)));
    return { type: 'listItem', spread: loose, checked, children };
  });
  const ordered = node.type.name === 'orderedList';
  return { type: 'list', ordered, start, spread: loose, children: items, data: { marker } };
}

const ALIGNMENTS: Record<string, string> = { left: ':--', center: ':-:', right: '--:' };

function writeTable(context: WritingContext, table: Node): string {
  const rows = table.content.content.map((row) =>
    row.content.content.map((cell) => writeCell(context, cell)),
  );
  const columns = Math.max(...rows.map((row) => row.length));
  const align = table.firstChild?.content.content.map(({ attrs }) => `${attrs.align}`) ?? [];
  const line = (cells: readonly string[]) =>
    `| ${Array.from({ length: columns }, (_, column) => cells[column] ?? '').join(' | ')} |`;
  const rule = Array.from({ length: columns }, (_, at) => ALIGNMENTS[align[at] ?? ''] ?? '---');
  const [head = [], ...body] = rows;
  return [head, rule, ...body].map(line).join('\n');
}
