import { Extension, findParentNode } from '@tiptap/core';
import { DOMParser, type Node as DocumentNode, type ParseOptions } from '@tiptap/pm/model';
import { Plugin, Selection, type EditorState, type Transaction } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { openOutside } from '@shared/page/open-outside';
import { pastedTextReader } from './paste/read-pasted-text';
import { tasksOfBullets } from './paste/tasks-of-bullets';
import { tidyPastedHtml } from './paste/tidy-pasted-html';

/** What a person does with text beyond typing it: pasting, and clicking on links. */
export const TextHandling = Extension.create({
  name: 'textHandling',
  addProseMirrorPlugins() {
    const parser = DOMParser.fromSchema(this.editor.schema);
    const typedParser = Object.assign(Object.create(parser) as DOMParser, {
      parse: (dom: Node, options: ParseOptions) =>
        parser.parse(dom, { ...options, preserveWhitespace: 'full' }),
    });
    let plainText = '';
    const notePlainText = (data: DataTransfer | null): false => {
      plainText = data?.getData('text/plain') ?? '';
      return false;
    };
    return [
      new Plugin({
        appendTransaction: (transactions, before, after) =>
          transactions.some((transaction) => transaction.getMeta('uiEvent') === 'paste')
            ? leavePastedTable(before, after)
            : null,
        props: {
          // Reading back what was typed would otherwise make line breaks of a paragraph's line ends.
          domParser: typedParser,
          clipboardParser: parser,
          clipboardTextParser: pastedTextReader(this.editor),
          transformPastedHTML: (html) => tidyPastedHtml(html, plainText),
          transformPasted: tasksOfBullets,
          handleClick(_view, _place, event) {
            const link = linkAt(event);
            if (!link || !(event.ctrlKey || event.metaKey)) return false;
            const address = link.getAttribute('href');
            if (address) openOutside(address);
            return true;
          },
          handleDOMEvents: {
            paste: (_view, event) => notePlainText(event.clipboardData),
            drop: (_view, event) => notePlainText(event.dataTransfer),
            click(_view, event) {
              // Where nothing can be edited, the page itself would follow the link.
              if (linkAt(event)) event.preventDefault();
              return false;
            },
            compositionstart(view) {
              putCursorIntoEmptyLine(view);
              return false;
            },
          },
        },
      }),
    ];
  },
});

const isTable = ({ type }: DocumentNode): boolean => type.name === 'table';

/** The cursor lands at the end of what was pasted: in the last cell, where nobody wants to go on. */
function leavePastedTable(before: EditorState, { selection, tr }: EditorState): Transaction | null {
  const table = findParentNode(isTable)(selection);
  if (!table || findParentNode(isTable)(before.selection)) return null;
  const end = table.pos + table.node.nodeSize;
  const { paragraph } = before.schema.nodes;
  if (!tr.doc.resolve(end).nodeAfter && paragraph) tr.insert(end, paragraph.create());
  return tr.setSelection(Selection.near(tr.doc.resolve(end))).scrollIntoView();
}

const linkAt = ({ target }: Event): Element | null =>
  target instanceof Element ? target.closest('a') : null;

/**
 * A click leaves the browser's cursor behind an empty line or below it, where a composition would be
 * cut off after its first sign.
 */
function putCursorIntoEmptyLine(view: EditorView): void {
  const { $head, empty } = view.state.selection;
  if (!empty || $head.parent.content.size) return;
  const { node, offset } = view.domAtPos($head.pos);
  document.getSelection()?.collapse(node, offset);
}
