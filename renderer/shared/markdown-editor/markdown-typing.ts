import { Extension, InputRule, wrappingInputRule } from '@tiptap/core';
import type { Node, ResolvedPos } from '@tiptap/pm/model';

const TYPED_BOX = /^\[([ xX]?)\]\s$/;
const TYPED_MARK = /^(?:([-*+])|\d{1,3}[.)])\s$/;
const TYPED_LINK = /(?<![!\\])\[([^[\]]+)\]\((https?:\/\/[^\s()]+)\)$/;

/** The item that begins with this line, and its list. */
function itemAt($place: ResolvedPos): { item: Node; list: Node } | null {
  const [item, list] = [$place.node(-1), $place.node(-2)];
  const isItem = item && /^(list|task)Item$/.test(item.type.name);
  return isItem && list && item.firstChild === $place.parent ? { item, list } : null;
}

/** What people who know Markdown type, beyond what the kinds of content understand themselves. */
export const MarkdownTyping = Extension.create({
  name: 'markdownTyping',
  priority: 1000,
  addInputRules() {
    const { orderedList } = this.editor.schema.nodes;
    return [
      new InputRule({
        find: TYPED_LINK,
        handler({ state, range, match: [, text, href] }) {
          const { tr, schema } = state;
          if (!text) return;
          const link = schema.mark('link', { href });
          tr.replaceWith(range.from, range.to, schema.text(text, [link]));
          tr.removeStoredMark(link.type).setMeta('preventAutolink', true);
        },
      }),
      // The list has written it already.
      new InputRule({
        find: TYPED_MARK,
        handler({ state, range, match: [, bullet] }) {
          const place = itemAt(state.doc.resolve(range.from));
          const isNumbered = place?.list.type.name === 'orderedList';
          if (!place || isNumbered === Boolean(bullet)) return null;
          state.tr.delete(range.from, range.to);
          return undefined;
        },
      }),
      ...(orderedList
        ? [
            wrappingInputRule({
              find: /^(\d{1,3})\)\s$/,
              type: orderedList,
              getAttributes: ([, start]) => ({ start: Number(start), marker: ')' }),
              joinPredicate: ([, next], { childCount, attrs }) =>
                childCount + Number(attrs.start) === Number(next),
            }),
          ]
        : []),
      // A bullet becomes a task; outside of a list, the task list has a rule of its own.
      new InputRule({
        find: TYPED_BOX,
        handler({ state, range, match }) {
          const { tr, schema } = state;
          const $start = state.doc.resolve(range.from);
          const { list } = itemAt($start) ?? {};
          const { taskItem, taskList } = schema.nodes;
          if (!list || list.type.name === 'orderedList' || !taskItem || !taskList) return null;
          tr.delete(range.from, range.to);
          if (list.type !== taskList) tr.setNodeMarkup($start.before(-2), taskList, list.attrs);
          tr.setNodeMarkup($start.before(-1), taskItem, { checked: /x/i.test(match[1] ?? '') });
          return undefined;
        },
      }),
    ];
  },
});
