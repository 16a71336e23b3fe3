import type { Editor } from '@tiptap/core';
import { AllSelection, TextSelection } from '@tiptap/pm/state';

/**
 * With everything selected, the empty line that ends each text would become an item or a heading too.
 */
export function selectWritten(editor: Editor): void {
  const { doc, selection, tr } = editor.state;
  const { lastChild, childCount, content } = doc;
  if (!(selection instanceof AllSelection) || !lastChild) return;
  const hasEmptyEnd = childCount > 1 && lastChild.isTextblock && !lastChild.content.size;
  const end = doc.resolve(content.size - (hasEmptyEnd ? lastChild.nodeSize : 0));
  editor.view.dispatch(tr.setSelection(TextSelection.between(doc.resolve(0), end)));
}
