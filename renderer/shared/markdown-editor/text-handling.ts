import { Extension } from '@tiptap/core';
import { DOMParser, type ParseOptions } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { pageBridge } from '@shared/page/page-bridge';
import { pastedTextReader } from './paste/read-pasted-text';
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
    return [
      new Plugin({
        props: {
          // Reading back what was typed would otherwise make line breaks of a paragraph's line ends.
          domParser: typedParser,
          clipboardParser: parser,
          clipboardTextParser: pastedTextReader(this.editor),
          transformPastedHTML: tidyPastedHtml,
          handleClick(_view, _place, event) {
            const link = linkAt(event);
            if (!link || !(event.ctrlKey || event.metaKey)) return false;
            const address = link.getAttribute('href');
            if (address) openInBrowser(address);
            return true;
          },
          handleDOMEvents: {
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

function openInBrowser(address: string): void {
  const { openExternal } = pageBridge();
  if (openExternal) openExternal(address);
  else window.open(address, '_blank', 'noopener');
}
