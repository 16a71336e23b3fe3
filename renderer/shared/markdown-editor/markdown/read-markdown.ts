import type { Node, Schema } from '@tiptap/pm/model';
import { endOf, parseMarkdown, startOf, staysOpen } from './parse-markdown';
import { readBlock } from './read-blocks';
import { rememberSource, rememberText } from './written-text';

/** The editor's document for a Markdown text; `writeMarkdown` gives the same text back for it. */
export function readMarkdown(schema: Schema, markdown: string): Node {
  const lineEnd = markdown.includes('\r\n') ? '\r\n' : '\n';
  // The parser doesn't count a byte-order mark: all places after it would be wrong.
  const text = markdown.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n');
  const nodes: Node[] = [];
  const definitions: Node[] = [];
  const addEmpty = (count: number) => {
    for (let index = 0; index < count; index += 1) nodes.push(schema.node('paragraph'));
  };

  let end = 0;
  let previous: Node | undefined;
  for (const piece of parseMarkdown(text)) {
    const context = { schema, text: piece.text, definitions: piece.definitions };
    for (const block of piece.blocks) {
      const lineStart = text.lastIndexOf('\n', startOf(block) + piece.offset - 1) + 1;
      // An underlined heading right below a link's address counts that in.
      const start = Math.max(lineStart, end);
      const gap = text.slice(end, start);
      addEmpty(emptyParagraphsIn(gap, !previous));
      const node = readBlock(context, block);
      end = endOf(block) + piece.offset;
      rememberSource(node, {
        text: text.slice(start, end),
        gap,
        previous,
        staysOpen: staysOpen(block, piece.text),
        definitions,
      });
      if (piece.definitions.length && definesAddress(block)) definitions.push(node);
      nodes.push(node);
      previous = node;
    }
  }

  // After anything but a paragraph the editor keeps an empty one to write on in.
  if (previous?.type.name !== 'paragraph') addEmpty(1);
  // A code block without an end has the last line end in its own text.
  const attributes = { lineEnd, endsLine: !!previous && end < text.length && text.endsWith('\n') };
  const document = schema.node('doc', attributes, nodes);
  rememberText(document, markdown);
  return document;
}

/** One blank line only separates two blocks; each further one is an empty paragraph. */
export function emptyParagraphsIn(gap: string, isStart: boolean): number {
  return Math.max(gap.split('\n').length - 1 - (isStart ? 0 : 2), 0);
}

function definesAddress(block: object): boolean {
  if ('type' in block && block.type === 'definition') return true;
  return (
    'children' in block && Array.isArray(block.children) && block.children.some(definesAddress)
  );
}
