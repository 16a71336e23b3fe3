import { Extension } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { Plugin, type EditorState } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { typedText } from './typed-text';

const END_OF_PHRASE = /[.,;:!?…] $/;

/** Undo takes a line or a phrase back at a time, also from who types without a pause. */
export const UndoSteps = Extension.create({
  name: 'undoSteps',
  // Before what handles a paste or a drop itself.
  priority: 1000,
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction: (_transactions, before, after) =>
        endsStep(before, after) ? closeHistory(after.tr) : null,
      props: { handlePaste: keepApart, handleDrop: keepApart },
    }),
  ],
});

function endsStep(before: EditorState, after: EditorState): boolean {
  if (!before.selection.empty && before.doc !== after.doc) {
    // What is typed over a text is undone with its first letter.
    return after.selection.empty && after.selection.head <= before.selection.from;
  }
  const typed = typedText(before, after);
  if (typed !== ' ') return typed === '\n';
  const { parent, parentOffset } = after.selection.$head;
  return END_OF_PHRASE.test(parent.textBetween(Math.max(0, parentOffset - 2), parentOffset));
}

/** What comes in one piece is undone as one, without what was typed before or behind it. */
function keepApart(view: EditorView): false {
  const endStep = (): void => {
    if (!view.isDestroyed) view.dispatch(closeHistory(view.state.tr));
  };
  endStep();
  // Once it stands in the text.
  queueMicrotask(endStep);
  return false;
}
