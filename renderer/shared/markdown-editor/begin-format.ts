import type { Editor } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { AllSelection, TextSelection } from '@tiptap/pm/state';

/**
 * A format is undone alone, without the words typed before it. And with everything selected, the empty
 * line that ends each text would become an item or a heading too.
 */
export function beginFormat({ view, state }: Editor): void {
  const tr = closeHistory(state.tr);
  const { lastChild, childCount, content } = state.doc;
  if (state.selection instanceof AllSelection && lastChild) {
    const hasEmptyEnd = childCount > 1 && lastChild.isTextblock && !lastChild.content.size;
    const end = state.doc.resolve(content.size - (hasEmptyEnd ? lastChild.nodeSize : 0));
    tr.setSelection(TextSelection.between(state.doc.resolve(0), end));
  }
  view.dispatch(tr);
}
