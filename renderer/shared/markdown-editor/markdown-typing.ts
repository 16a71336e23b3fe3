import { Extension, InputRule } from '@tiptap/core';

const TYPED_BOX = /^\[([ xX]?)\]\s$/;
const TYPED_LINK = /(?<![!\\])\[([^[\]]+)\]\((https?:\/\/[^\s()]+)\)$/;

/** What people who know Markdown type, beyond what the kinds of content understand themselves. */
export const MarkdownTyping = Extension.create({
  name: 'markdownTyping',
  priority: 1000,
  addInputRules() {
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
      // A bullet becomes a task; outside of a list, the task list has a rule of its own.
      new InputRule({
        find: TYPED_BOX,
        handler({ state, range, match }) {
          const { tr, schema } = state;
          const $start = state.doc.resolve(range.from);
          const item = $start.node(-1);
          const list = $start.node(-2);
          const isInBullet =
            item?.type.name === 'listItem' &&
            item.firstChild === $start.parent &&
            list?.type.name !== 'orderedList';
          const { taskItem, taskList } = schema.nodes;
          if (!isInBullet || !taskItem || !taskList) return null;
          tr.delete(range.from, range.to);
          if (list?.type !== taskList) tr.setNodeMarkup($start.before(-2), taskList, list?.attrs);
          tr.setNodeMarkup($start.before(-1), taskItem, { checked: /x/i.test(match[1] ?? '') });
          return undefined;
        },
      }),
    ];
  },
});
