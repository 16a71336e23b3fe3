import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { linkFinderOf } from './find-links';
import { typedText } from './typed-text';

const LONGEST_ADDRESS = 2000;
const PUNCTUATION = /^[\p{P}\p{S}]*$/u;

/**
 * The kit makes a link of a typed address that stands alone. In a sentence it has a comma, a full stop
 * or brackets around it.
 */
export const TypedLinks = Extension.create({
  name: 'typedLinks',
  addProseMirrorPlugins() {
    const findLinks = linkFinderOf(this.editor);
    const { code, link } = this.editor.schema.marks;
    return [
      new Plugin({
        appendTransaction(transactions, before, { doc, tr, selection }) {
          if (!/^\s$/.test(typedText(before, { doc, selection }))) return null;
          if (transactions.some((transaction) => transaction.getMeta('preventAutolink')))
            return null;
          const $end = doc.resolve(before.selection.head);
          const { parent, parentOffset } = $end;
          const start = Math.max(0, parentOffset - LONGEST_ADDRESS);
          const word = parent.textBetween(start, parentOffset, '', '\n').split(/\s/).at(-1) ?? '';
          const [found, another] = findLinks(word);
          if (!found || another || !link || parent.type.spec.code) return null;
          const { index, text, data } = found;
          const around = word.slice(0, index) + word.slice(index + text.length);
          const from = $end.pos - word.length + index;
          const to = from + text.length;
          const isMarked = [link, code].some((mark) => mark && doc.rangeHasMark(from, to, mark));
          return isMarked || !PUNCTUATION.test(around)
            ? null
            : tr.addMark(from, to, link.create(data));
        },
      }),
    ];
  },
});
