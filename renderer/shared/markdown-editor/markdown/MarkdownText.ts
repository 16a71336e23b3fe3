import { Extension, type JSONContent } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { EditorState } from '@tiptap/pm/state';
import { readMarkdown } from './read-markdown';
import { writeMarkdown } from './write-markdown';

declare module '@tiptap/core' {
  interface Editor {
    /** The whole text as Markdown. */
    getMarkdown(): string;
    /** Puts another text in place of all, which is no edit: nothing is reported or can be undone. */
    setMarkdown(markdown: string): void;
    /** Keeps the text, but nothing before it can be brought back. */
    forgetSteps(): void;
  }
}

/** Gives the editor its text as Markdown, in and out. */
export const MarkdownText = Extension.create({
  name: 'markdownText',
  addOptions: () => ({ text: '' }),
  onBeforeCreate() {
    const { editor, options } = this;
    // The type leaves out that a document is taken as it is; its blocks know their own text.
    editor.options.content = readMarkdown(editor.schema, options.text) as unknown as JSONContent;
    editor.getMarkdown = () => writeMarkdown(editor.state.doc);
    const begin = (doc: Node): void => {
      const state = EditorState.create({ doc, plugins: editor.state.plugins });
      editor.view.updateState(state);
      // Lets the plugins settle, and everybody who follows the editor see its new state.
      editor.view.dispatch(state.tr.setMeta('preventUpdate', true).setMeta('addToHistory', false));
    };
    editor.setMarkdown = (markdown) => begin(readMarkdown(editor.schema, markdown));
    editor.forgetSteps = () => begin(editor.state.doc);
  },
});
