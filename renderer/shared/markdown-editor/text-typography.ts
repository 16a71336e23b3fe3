import { InputRule, type Editor } from '@tiptap/core';
import { Typography } from '@tiptap/extension-typography';
import { linkFinderOf } from './find-links';

/** Looks back over closed code alone: what stands behind an open backtick becomes code itself. */
const OUTSIDE_CODE = '(?<=^(?:[^`]*`[^`]*`)*[^`]*)';

/** What was typed, where it can stand in the address of a person. */
const TYPED: Record<string, string> = {
  ...{ '—': '--', '…': '...', '’': "'", '‘': "'" },
  ...{ '×': 'x', '²': '^2', '³': '^3', '≠': '!=', '±': '+/-' },
};

/** A word of text alone, which ends with the sign that makes an address of it. */
const ADDRESSEE = /[^\s@%]+@$/;

/** Whether the typed signs are part of an address, as it looks with one more letter. */
function addressTeller(editor: Editor) {
  const findLinks = linkFinderOf(editor);
  return (text: string): boolean => {
    const word = text.split(/\s/).at(-1) ?? '';
    // It ends a quoted address, and stands in none.
    if (word.endsWith('"')) return false;
    return findLinks(`${word}x`).some(({ index, text: link }) => index + link.length > word.length);
  };
}

/** Curly quotes, dashes and signs while typing, but not in code that is still being typed. */
export const TextTypography = Typography.extend({
  addInputRules() {
    const isInAddress = addressTeller(this.editor);
    const rules = (this.parent?.() ?? []).map((rule) => {
      if (!(rule.find instanceof RegExp)) return rule;
      return new InputRule({
        ...rule,
        find: new RegExp(`${OUTSIDE_CODE}(?:${rule.find.source})`),
        handler: (typed) => (isInAddress(typed.match.input ?? '') ? null : rule.handler(typed)),
      });
    });
    const restore = new InputRule({
      find: ADDRESSEE,
      handler({ state: { tr }, range, match: [word] }) {
        const typed = [...word].map((sign) => TYPED[sign] ?? sign).join('');
        if (typed === word) return null;
        tr.insertText(typed, range.from, range.to);
        return undefined;
      },
    });
    return [restore, ...rules];
  },
});
