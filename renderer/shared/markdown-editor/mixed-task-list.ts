import { findParentNode } from '@tiptap/core';
import { TaskList } from '@tiptap/extension-list';
import type { Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';

const isList = ({ type }: Node): boolean => /^(bullet|ordered|task)List$/.test(type.name);

const isPlainItem = ({ type }: Node): boolean => type.name === 'listItem';

/** Lists of other programs mix tasks with plain items. */
export const MixedTaskList = TaskList.extend({
  content: '(taskItem | listItem)+',
  addCommands() {
    return {
      toggleTaskList:
        () =>
        ({ chain, state }) => {
          const former = findParentNode(isList)(state.selection)?.node;
          const isTaskList = former?.type === this.type;
          const hasPlainItems = !!former?.content.content.some(isPlainItem);
          if (isTaskList && hasPlainItems) return chain().command(makeTasks).run();
          const toggled = chain().toggleList(this.name, this.options.itemTypeName);
          return (former && !isTaskList ? toggled.command(makeTasks) : toggled).run();
        },
    };
  },
});

/** The kit leaves plain items as they are, since the list may hold them. */
function makeTasks({ tr }: { tr: Transaction }): true {
  const { taskList, taskItem } = tr.doc.type.schema.nodes;
  const list = findParentNode(({ type }) => type === taskList)(tr.selection);
  list?.node.descendants((node, place) => {
    const type = isList(node) ? taskList : isPlainItem(node) ? taskItem : null;
    if (type?.validContent(node.content)) tr.setNodeMarkup(list.start + place, type);
  });
  return true;
}
