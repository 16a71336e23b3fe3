import { InputRule, type Editor } from '@tiptap/core';
import { Typography } from '@tiptap/extension-typography';
import type { EditorState } from '@tiptap/pm/state';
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

/** The letters that are signs too, each with the one that a contract has before it. */
const CLAUSES: Record<string, string> = { '(c)': '(b)', '(r)': '(q)' };

/** Whether the typed letter counts on from others, or belongs to a number as in "§ 4 (c)". */
function isClause({ doc }: EditorState, from: number, typed: string): boolean {
  const letterBefore = CLAUSES[typed];
  if (!letterBefore) return false;
  const text = doc.textBetween(0, from, '\n');
  return text.includes(letterBefore) || /[\d)] ?$/.test(text);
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
        handler: (typed) => {
          const { state, range, match } = typed;
          const isMeant = isInAddress(match.input ?? '') || isClause(state, range.from, match[0]);
          return isMeant ? null : rule.handler(typed);
        },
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
