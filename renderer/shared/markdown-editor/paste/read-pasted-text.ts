import { getExtensionField, type Editor, type PasteRule, type PasteRuleMatch } from '@tiptap/core';
import { Fragment, Slice, type Node, type ResolvedPos } from '@tiptap/pm/model';

type FindLinks = (text: string) => PasteRuleMatch[];

/**
 * Reads plain text, a paragraph a line, with its addresses as links. Were they left to the editor's
 * rule for pasted links, each would change the whole text once more: a long list would hold the page
 * for seconds.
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
    const lines = text.split(/[\r\n]+/);
    const paragraphs = lines.map((line) => schema.node('paragraph', null, linkedText(line)));
    return new Slice(Fragment.from(paragraphs), 0, 0);
  };
}

/** The editor's own, so that both agree on what an address is. */
function linkFinderOf(editor: Editor): FindLinks {
  const link = editor.extensionManager.extensions.find(({ name }) => name === 'link');
  if (!link) return () => [];
  const { name, options, storage } = link;
  const context = { name, options, storage, editor, type: editor.schema.marks.link };
  const addRules = getExtensionField<(() => PasteRule[]) | undefined>(
    link,
    'addPasteRules',
    context as never,
  );
  const find = addRules?.()[0]?.find;
  return (text) => (typeof find === 'function' && /[.:]/.test(text) && find(text)) || [];
}
