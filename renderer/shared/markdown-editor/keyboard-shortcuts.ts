import { Extension, type Editor } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { beginFormat } from './begin-format';
import { toggleCodeBlock } from './toggle-code-block';

/** Behind text, Tab belongs to it; at the start of a line it goes on to the next control. */
function writeTab(editor: Editor): boolean {
  const { empty, $from } = editor.state.selection;
  return empty && $from.parentOffset > 0 && editor.commands.insertContent('\t');
}

/** Keys that nothing else has a use for where the cursor is. */
export const LeftOverKeys = Extension.create({
  name: 'leftOverKeys',
  // Behind the kinds' own keys.
  priority: 1,
  addOptions: () => ({ writesTabs: false }),
  addKeyboardShortcuts() {
    const { editor, options } = this;
    return {
      // One that can't indent an item any further must not carry the writing off to a button.
      Tab: () =>
        editor.isActive('listItem') ||
        editor.isActive('taskItem') ||
        (options.writesTabs && writeTab(editor)),
      // At the start of the text there is no line to join.
      Backspace: () =>
        editor.isActive('heading') &&
        editor.state.selection.$head.parentOffset === 0 &&
        editor.commands.setParagraph(),
    };
  },
});

/** Who knows Markdown ends code as they began it. */
function endCode(editor: Editor): boolean {
  const { $from, empty } = editor.state.selection;
  const { type, textContent } = $from.parent;
  const fence = /(?:^|\n)```$/.exec(textContent)?.[0];
  if (!empty || !type.spec.code || !fence || $from.parentOffset < textContent.length) return false;
  const fenceText = { from: $from.pos - fence.length, to: $from.pos };
  return editor.chain().deleteRange(fenceText).exitCode().run();
}

/** Keys beside those that the kinds of content bring with them. */
export const KeyboardShortcuts = Extension.create({
  name: 'keyboardShortcuts',
  // Before the kinds' own keys, of which some mean something else.
  priority: 1000,
  addKeyboardShortcuts() {
    const { editor } = this;
    const format = (command: () => boolean) => () => {
      beginFormat(editor);
      return command();
    };
    return {
      'Mod-b': () => editor.commands.toggleBold(),
      'Mod-i': () => editor.commands.toggleItalic(),
      'Mod-Shift-x': () => editor.commands.toggleStrike(),
      'Mod-e': () => editor.commands.toggleCode(),
      'Mod-Shift-7': format(() => editor.commands.toggleOrderedList()),
      'Mod-Shift-8': format(() => editor.commands.toggleBulletList()),
      'Mod-Alt-c': format(() => toggleCodeBlock(editor.chain()).run()),
      'Mod-]': format(() => editor.commands.toggleBlockquote()),
      'Mod-Shift-9': format(() => editor.commands.toggleTaskList()),
      'Mod-t': format(() => editor.commands.toggleTaskList()),
      Enter: () => endCode(editor),
      // It belongs to the window around the editor, which must not find a new line in the text.
      'Mod-Enter': () => true,
    };
  },
  addProseMirrorPlugins() {
    // Escape, too, belongs to the window around the editor, which would hear that it was used up.
    const keydown = (_view: unknown, { key }: KeyboardEvent): boolean => key === 'Escape';
    return [new Plugin({ props: { handleDOMEvents: { keydown } } })];
  },
});
