import type { Definition, Nodes, RootContent } from 'mdast';
import { fromMarkdown, type Options } from 'mdast-util-from-markdown';
import { gfmAutolinkLiteralFromMarkdown } from 'mdast-util-gfm-autolink-literal';
import { gfmStrikethroughFromMarkdown } from 'mdast-util-gfm-strikethrough';
import { gfmTableFromMarkdown } from 'mdast-util-gfm-table';
import { gfmTaskListItemFromMarkdown } from 'mdast-util-gfm-task-list-item';
import { toMarkdown } from 'mdast-util-to-markdown';
import { gfmAutolinkLiteral } from 'micromark-extension-gfm-autolink-literal';
import { gfmStrikethrough } from 'micromark-extension-gfm-strikethrough';
import { gfmTable } from 'micromark-extension-gfm-table';
import { gfmTaskListItem } from 'micromark-extension-gfm-task-list-item';

/** A run of top-level blocks that were parsed together. */
export interface MarkdownPiece {
  /** What the positions of the blocks refer to. */
  text: string;
  /** What to add to those positions for the place in the whole document. */
  offset: number;
  blocks: RootContent[];
  definitions: readonly Definition[];
}

const SYNTAX: Options = {
  extensions: [gfmAutolinkLiteral(), gfmStrikethrough(), gfmTable(), gfmTaskListItem()],
  mdastExtensions: [
    // Its transforms would make links of addresses whose signs are escaped, too.
    { ...gfmAutolinkLiteralFromMarkdown(), transforms: [] },
    gfmStrikethroughFromMarkdown(),
    gfmTableFromMarkdown(),
    gfmTaskListItemFromMarkdown(),
  ],
};

/** The parser's time grows with the square of the text; from here on, pieces are quicker. */
const PIECE_LENGTH = 4000;

/** Far beyond what anybody writes: each level of quotes and lists takes its part of the stack. */
const DEEPEST_NESTING = 300;

/** A blank line, then one that surely starts a new block outside of any list. */
const BOUNDARY = /\n[ \t]*\n(?=[^\s\-+*\d])/g;

/** HTML that goes on over blank lines, and what ends it. */
const LONG_HTML: readonly [RegExp, RegExp][] = [
  [/^<(script|pre|style|textarea)\b/i, /<\/(script|pre|style|textarea)>/i],
  [/^<!--/, /-->/],
  [/^<\?/, /\?>/],
  [/^<!\[CDATA\[/, /\]\]>/],
  [/^<![a-z]/i, />/],
];

export const startOf = (node: Nodes): number => node.position?.start.offset ?? 0;
export const endOf = (node: Nodes): number => node.position?.end.offset ?? 0;

export function parseMarkdown(text: string): MarkdownPiece[] {
  const pieces = parsePieces(text, []);
  const definitions = pieces.flatMap(({ blocks }) => blocks.flatMap(definitionsIn));
  if (!definitions.length) return pieces;
  // Links may name a definition of another piece, so each gets them all.
  return parsePieces(text, definitions);
}

function parsePieces(text: string, definitions: readonly Definition[]): MarkdownPiece[] {
  const preface = definitions.map((definition) => `${toMarkdown(definition)}\n`).join('');
  const shortest = Math.max(PIECE_LENGTH, preface.length);
  const pieces: MarkdownPiece[] = [];
  let start = 0;
  let length = shortest;
  while (start < text.length) {
    const end = boundaryAfter(text, start + length);
    const piece = preface + text.slice(start, end);
    const { children } = fromMarkdown(piece, SYNTAX);
    const last = children.at(-1);
    if (end < text.length && last && staysOpen(last, piece)) {
      length *= 2;
      continue;
    }
    const blocks = children
      .filter((node) => startOf(node) >= preface.length)
      .map((node) => (isTooDeep(node) ? asWritten(node, piece) : node));
    pieces.push({ text: piece, offset: start - preface.length, blocks, definitions });
    start = end;
    length = shortest;
  }
  return pieces;
}

function isTooDeep(block: RootContent): boolean {
  let level: Nodes[] = [block];
  for (let depth = 0; level.length > 0; depth += 1) {
    if (depth > DEEPEST_NESTING) return true;
    level = level.flatMap((node) => ('children' in node ? node.children : []));
  }
  return false;
}

/** A block whose text shows as it stands, as HTML does. */
function asWritten({ position }: RootContent, text: string): RootContent {
  const value = text.slice(position?.start.offset, position?.end.offset);
  return { type: 'html', value, position };
}

function boundaryAfter(text: string, from: number): number {
  BOUNDARY.lastIndex = from;
  return from < text.length && BOUNDARY.exec(text) ? BOUNDARY.lastIndex : text.length;
}

/** Whether a block would have gone on if there had been more text. */
export function staysOpen(node: RootContent, text: string): boolean {
  const source = text.slice(startOf(node), endOf(node));
  if (node.type === 'code') {
    const [fence] = /^(`{3,}|~{3,})/.exec(source) ?? [];
    return !!fence && !new RegExp(`\\n[ \\t]*${fence}+[ \\t]*$`).test(source);
  }
  if (node.type !== 'html') return false;
  const [, close] = LONG_HTML.find(([open]) => open.test(source)) ?? [];
  return !!close && !close.test(source);
}

function definitionsIn(node: Nodes): Definition[] {
  if (node.type === 'definition') return [node];
  return 'children' in node ? node.children.flatMap(definitionsIn) : [];
}
