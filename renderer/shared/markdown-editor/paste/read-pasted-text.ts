import type { Editor } from '@tiptap/core';
import { Fragment, Slice, type Node, type ResolvedPos } from '@tiptap/pm/model';
import { linkFinderOf } from '../find-links';

/**
 * Reads plain text, a line as a paragraph or in a list as an item, with its addresses as links. Were
 * they left to the editor's rule for pasted links, each would change the whole text once more: a long
 * list would hold the page for seconds.
 */
export function pastedTextReader(editor: Editor): (text: string, place: ResolvedPos) => Slice {
  const { schema } = editor;
  const findLinks = linkFinderOf(editor);

  return (text, place) => {
    const marks = place.marks();
    const linkedText = (line: string): Node[] => {
      const parts: Node[] = [];
      let end = 0;
      const add = (upTo: number, partMarks: typeof marks): void => {
        if (upTo > end) parts.push(schema.text(line.slice(end, upTo), partMarks));
        end = upTo;
      };
      for (const { index, text: address, data } of findLinks(line)) {
        add(index, marks);
        add(index + address.length, schema.mark('link', data).addToSet(marks));
      }
      add(line.length, marks);
      return parts;
    };
    const paragraphs = linesOf(text).map((line) =>
      schema.node('paragraph', null, linkedText(line)),
    );
    return new Slice(Fragment.from(asItems(place, paragraphs) ?? paragraphs), 0, 0);
  };
}

/** Blank lines tell paragraphs from lines. Where one follows each line, they tell nothing. */
function linesOf(text: string): string[] {
  const hasParagraphs = /[^\r\n](?:\r\n|[\r\n])[^\r\n]/.test(text);
  return text.split(hasParagraphs ? /\r\n|[\r\n]/ : /[\r\n]+/);
}

/** Lines for a list, as a list of the same kind; nothing for a single line or another place. */
function asItems(place: ResolvedPos, paragraphs: readonly Node[]): Node | null {
  const item = place.node(-1)?.type;
  const written = paragraphs.filter(({ content }) => content.size > 0);
  if (paragraphs.length < 2 || !written.length || !/^(list|task)Item$/.test(item?.name ?? '')) {
    return null;
  }
  return place.node(-2).type.create(
    null,
    written.map((paragraph) => item.create(null, paragraph)),
  );
}
