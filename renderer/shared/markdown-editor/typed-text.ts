import type { EditorState } from '@tiptap/pm/state';

type Shown = Pick<EditorState, 'doc' | 'selection'>;

/** More than a key writes, ends of lines in deep lists included. */
const LONGEST = 100;

/** What a key wrote behind the cursor, the end of a line as "\n"; empty after any other change. */
export function typedText(before: Shown, after: Shown): string {
  const [{ head, empty }, { head: end }] = [before.selection, after.selection];
  if (!empty || end <= head || end > head + LONGEST || before.doc === after.doc) return '';
  return after.doc.textBetween(head, end, '\n', '\n');
}
