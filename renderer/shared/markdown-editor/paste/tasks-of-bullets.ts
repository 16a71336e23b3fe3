import { Fragment, Slice, type Node } from '@tiptap/pm/model';
import type { EditorView } from '@tiptap/pm/view';

/** Pasted bullets go on with the tasks that they come to. */
export function tasksOfBullets(pasted: Slice, { state }: EditorView): Slice {
  const { taskItem, taskList } = state.schema.nodes;
  const { $from } = state.selection;
  if (!taskItem || !taskList || $from.node(-1)?.type !== taskItem) return pasted;
  const toTask = (item: Node): Node =>
    item.type.name === 'listItem' ? taskItem.create(null, item.content) : item;
  const toTasks = (block: Node): Node =>
    block.type.name === 'bulletList' ? taskList.create(null, block.children.map(toTask)) : block;
  const blocks = pasted.content.content.map(toTasks);
  return new Slice(Fragment.from(blocks), pasted.openStart, pasted.openEnd);
}
