import { getExtensionField, type Editor, type PasteRule, type PasteRuleMatch } from '@tiptap/core';

export type FindLinks = (text: string) => PasteRuleMatch[];

/** The editor's own rule, so that all agree on what an address is. */
export function linkFinderOf(editor: Editor): FindLinks {
  const link = editor.extensionManager.extensions.find(({ name }) => name === 'link');
  if (!link) return () => [];
  const { name, options, storage } = link;
  const context = { name, options, storage, editor, type: editor.schema.marks.link };
  const addRules = getExtensionField<(() => PasteRule[]) | undefined>(
    link,
    'addPasteRules',
    context as never,
  );
  const find = addRules?.()[0]?.find;
  return (text) => (typeof find === 'function' && /[.:]/.test(text) && find(text)) || [];
}
