import type { Node } from '@tiptap/pm/model';
import { isBlank } from './block-spacing';
import { emptyParagraphsIn } from './read-markdown';
import { writeBlock } from './write-blocks';
import { rememberedText, rememberText, sourceOf } from './written-text';

/** The Markdown of a document: untouched blocks as they were read, the others written anew. */
export function writeMarkdown(document: Node): string {
  const known = rememberedText(document);
  if (known !== undefined) return known;

  let markdown = '';
  let empty = 0;
  let previous: Node | undefined;
  let marker: string | undefined;
  const last = lastWritten(document);
  const keepsAll = definitionKeeper(document);
  const context = { hasDefinitions: document.content.content.some(isDefinition) };
  for (const node of document.content.content) {
    if (isBlank(node)) {
      empty += 1;
      continue;
    }
    const source = sourceOf(node);
    const isInPlace = source?.previous === previous;
    const nextMarker = markerBeside(node, marker);
    const canStay =
      source &&
      nextMarker === node.attrs.marker &&
      (isInPlace || !/^[ \t]/.test(source.text)) &&
      (!source.staysOpen || node === last) &&
      keepsAll(source.definitions);
    const gap = source?.gap ?? '';
    const keepsGap = isInPlace && emptyParagraphsIn(gap, !previous) === empty;
    markdown += keepsGap && canStay ? gap : '\n'.repeat(empty + (previous ? 2 : 0));
    markdown += canStay ? source.text : writeBlock(context, node, nextMarker);
    [previous, marker, empty] = [node, nextMarker, 0];
  }

  // Empty paragraphs at the end are only there to write on in.
  if (previous && document.attrs.endsLine) markdown += '\n';
  const { lineEnd } = document.attrs as { lineEnd: string };
  const text = lineEnd === '\n' ? markdown : markdown.replace(/\n/g, lineEnd);
  rememberText(document, text);
  return text;
}

/** A paragraph that stands as it is written, in the form `[name]: address`. */
const isDefinition = ({ firstChild }: Node) =>
  !!firstChild?.text?.startsWith('[') &&
  firstChild.marks.some(({ type }) => type.name === 'literal');

/** Whether the document still holds the blocks that its links get their addresses from. */
function definitionKeeper({ content }: Node): (definitions: readonly Node[]) => boolean {
  const answers = new Map<readonly Node[], boolean>();
  return (definitions) => {
    const known = answers.get(definitions);
    if (known !== undefined) return known;
    const nodes = definitions.length ? new Set(content.content) : undefined;
    const answer = definitions.every((definition) => nodes?.has(definition));
    answers.set(definitions, answer);
    return answer;
  };
}

function lastWritten({ content }: Node): Node | undefined {
  return content.content.findLast((node) => !isBlank(node));
}

/** Two lists in a row would become one if their items began with the same sign. */
function markerBeside(list: Node, before: string | undefined): string | undefined {
  if (!('marker' in list.attrs)) return undefined;
  const isNumbered = list.type.name === 'orderedList';
  const marker = (list.attrs.marker as string | null) ?? (isNumbered ? '.' : '-');
  if (marker !== before) return marker;
  if (isNumbered) return marker === '.' ? ')' : '.';
  return marker === '-' ? '*' : '-';
}
