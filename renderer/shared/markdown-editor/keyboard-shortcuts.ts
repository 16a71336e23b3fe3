import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/** A Tab that can't indent an item any further must not carry the writing off to a button. */
export const TabInLists = Extension.create({
  name: 'tabInLists',
  // Behind the kinds' own keys, which indent.
  priority: 1,
  addKeyboardShortcuts() {
    const { editor } = this;
    return { Tab: () => editor.isActive('listItem') || editor.isActive('taskItem') };
  },
});

/** Keys beside those that the kinds of content bring with them. */
export const KeyboardShortcuts = Extension.create({
  name: 'keyboardShortcuts',
  // Before the kinds' own keys, of which some mean something else.
  priority: 1000,
  addKeyboardShortcuts() {
    const { editor } = this;
    return {
      'Mod-b': () => editor.commands.toggleBold(),
      'Mod-i': () => editor.commands.toggleItalic(),
      'Mod-Shift-x': () => editor.commands.toggleStrike(),
      'Mod-e': () => editor.commands.toggleCode(),
      'Mod-Shift-7': () => editor.commands.toggleOrderedList(),
      'Mod-Shift-8': () => editor.commands.toggleBulletList(),
      'Mod-Alt-c': () => editor.commands.toggleCodeBlock(),
      'Mod-]': () => editor.commands.toggleBlockquote(),
      'Mod-Shift-9': () => editor.commands.toggleTaskList(),
      'Mod-t': () => editor.commands.toggleTaskList(),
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
