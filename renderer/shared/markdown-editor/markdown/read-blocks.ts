import type {
  BlockContent,
  DefinitionContent,
  List,
  ListItem,
  Nodes,
  RootContent,
  Table,
} from 'mdast';
import type { Node } from '@tiptap/pm/model';
import { needBlankLineBetween } from './block-spacing';
import { endOf, startOf } from './parse-markdown';
import { literal, readInline, type ReadingContext } from './read-inline';
import { rememberText } from './written-text';

const DEEPEST_HEADING = 3;

/** In a list, this would be a checkbox. */
export const LIKE_TASK = /^\[[ xX]\]/;

/** A checkbox without text after it; other programs see no task in it yet. */
const EMPTY_TASK = /^\[([ xX])\]$/;

export function readBlock(context: ReadingContext, block: RootContent): Node {
  const { schema, text } = context;
  const source = text.slice(startOf(block), endOf(block));
  const paragraph = (content: Node[]) => schema.node('paragraph', null, content);
  switch (block.type) {
    case 'paragraph':
      return rememberLine(context, paragraph(readInline(context, block.children)), source);
    case 'heading': {
      const content = readInline(context, block.children);
      if (block.depth <= DEEPEST_HEADING) {
        const heading = schema.node('heading', { level: block.depth }, content);
        return source.startsWith('#') ? rememberLine(context, heading, source) : heading;
      }
      const [first, last] = [block.children[0], block.children.at(-1)];
      if (!first || !last) return paragraph(literal(context, source));
      return paragraph([
        ...literal(context, text.slice(startOf(block), startOf(first))),
        ...content,
        ...literal(context, text.slice(endOf(last), endOf(block))),
      ]);
    }
    case 'blockquote':
      return schema.node('blockquote', null, readFlow(context, block.children).nodes);
    case 'list':
      return readList(context, block);
    case 'code': {
      const { lang, meta, value } = block;
      // It becomes part of a class; with a space it would be one of its own.
      const [language = null] = lang?.split(/\s/) ?? [];
      return schema.node('codeBlock', { language, meta }, value ? schema.text(value) : undefined);
    }
    case 'thematicBreak':
      return schema.node('horizontalRule');
    case 'table':
      return readTable(context, block);
    case 'html':
      return paragraph(literal(context, block.value));
    default:
      return paragraph(literal(context, source));
  }
}

/** A line that nobody touches keeps its own way of writing, also when its list changes. */
function rememberLine({ definitions }: ReadingContext, node: Node, source: string): Node {
  const isPlain = !source.includes('\n') && !definitions.length && !LIKE_TASK.test(source);
  if (isPlain) rememberText(node, source);
  return node;
}

interface Flow {
  nodes: Node[];
  /** A blank line stands where none is needed. */
  isLoose: boolean;
}

/** Blocks inside of a quote or list item; blank lines beyond the first are empty paragraphs. */
function readFlow(
  context: ReadingContext,
  blocks: readonly (BlockContent | DefinitionContent)[],
): Flow {
  const { schema } = context;
  const flow: Flow = { nodes: [], isLoose: false };
  let previous: Node | undefined;
  for (const [index, block] of blocks.entries()) {
    const node = readBlock(context, block);
    const blankLines = previous ? blankLinesBetween(blocks[index - 1], block) : 0;
    if (previous && blankLines && !needBlankLineBetween(previous, node)) flow.isLoose = true;
    for (let empty = 1; empty < blankLines; empty += 1) flow.nodes.push(schema.node('paragraph'));
    flow.nodes.push(node);
    previous = node;
  }
  if (!previous) flow.nodes.push(schema.node('paragraph'));
  return flow;
}

function blankLinesBetween(left: Nodes | undefined, right: Nodes): number {
  const leftLine = left?.position?.end.line;
  const rightLine = right.position?.start.line;
  return leftLine && rightLine ? Math.max(rightLine - leftLine - 1, 0) : 0;
}

function readList(context: ReadingContext, list: List): Node {
  const { schema, text } = context;
  const [, marker = null] = /^\d*([-+*.)])/.exec(text.slice(startOf(list))) ?? [];
  const flows = list.children.map((item) => readItem(context, item, !!list.ordered));
  const loose =
    flows.some(({ isLoose }) => isLoose) ||
    list.children.some((item, index) => {
      const before = list.children[index - 1];
      return blankLinesBetween(before?.children.at(-1) ?? before, item) > 0;
    });
  const items = flows.map(({ nodes, checked }) =>
    checked === undefined
      ? schema.node('listItem', null, nodes)
      : schema.node('taskItem', { checked }, nodes),
  );
  if (list.ordered) {
    return schema.node('orderedList', { marker, loose, start: list.start ?? 1 }, items);
  }
  const hasTasks = flows.some(({ checked }) => checked !== undefined);
  return schema.node(hasTasks ? 'taskList' : 'bulletList', { marker, loose }, items);
}

/** An item starts with a paragraph, even when its Markdown starts with something else. */
function readItem(
  context: ReadingContext,
  item: ListItem,
  isNumbered: boolean,
): Flow & { checked?: boolean } {
  const { schema, text } = context;
  const [first, ...others] = item.children;
  const [, emptyBox] =
    (first?.type === 'paragraph' && EMPTY_TASK.exec(text.slice(startOf(first), endOf(first)))) ||
    [];
  if (emptyBox && !isNumbered) {
    const flow = others.length ? readFlow(context, others) : { nodes: [], isLoose: false };
    return { ...flow, nodes: [schema.node('paragraph'), ...flow.nodes], checked: emptyBox !== ' ' };
  }

  const flow = readFlow(context, item.children);
  const [start, ...rest] = flow.nodes;
  const checked = item.checked ?? undefined;
  if (start?.type.name !== 'paragraph') {
    return { ...flow, nodes: [schema.node('paragraph'), ...flow.nodes], checked };
  }
  if (!isNumbered || checked === undefined) return { ...flow, checked };
  // Numbered tasks have no kind of their own.
  const content = [...literal(context, checked ? '[x] ' : '[ ] '), ...start.content.content];
  return { ...flow, nodes: [schema.node('paragraph', null, content), ...rest] };
}

function readTable(context: ReadingContext, { align, children }: Table): Node {
  const { schema } = context;
  const columns = align?.length || children[0]?.children.length || 1;
  const rows = children.map((row, rowIndex) => {
    const kind = rowIndex === 0 ? 'tableHeader' : 'tableCell';
    const cells = Array.from({ length: columns }, (_, column) => {
      const content = readInline(context, row.children[column]?.children ?? []);
      const attributes = { align: align?.[column] ?? null };
      return schema.node(kind, attributes, schema.node('paragraph', null, content));
    });
    return schema.node('tableRow', null, cells);
  });
  return schema.node('table', null, rows);
}
