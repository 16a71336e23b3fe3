import { Extension, Mark, type Extensions } from '@tiptap/core';
import { Code } from '@tiptap/extension-code';
import { TaskItem } from '@tiptap/extension-list';
import { Table, TableCell, TableHeader, TableRow } from '@tiptap/extension-table';
import StarterKit from '@tiptap/starter-kit';
import { MixedTaskList } from './mixed-task-list';

const hidden = <Value>(value: Value) => ({
  default: value,
  rendered: false,
  parseHTML: () => value,
});

/** What items begin with. Only "1)" shows: people refer to it. */
const listMarker = {
  default: null,
  parseHTML: ({ dataset }: HTMLElement) => dataset.marker ?? null,
  renderHTML: ({ marker }: Record<string, unknown>) =>
    marker === ')' ? { 'data-marker': marker } : {},
};

/** How the text was written where Markdown has several ways; nobody sees it in the editor. */
const MarkdownForm = Extension.create({
  name: 'markdownForm',
  addGlobalAttributes: () => [
    { types: ['doc'], attributes: { lineEnd: hidden('\n'), endsLine: hidden(false) } },
    { types: ['codeBlock'], attributes: { meta: hidden<string | null>(null) } },
    {
      types: ['bulletList', 'orderedList', 'taskList'],
      attributes: { marker: listMarker, loose: hidden(false) },
    },
  ],
});

/**
 * Lists and quotes turn to the right with their text, signs included; for all other text the
 * stylesheet does it. On every element, the attribute makes long texts slow.
 */
const TextDirection = Extension.create({
  name: 'ownTextDirection',
  addGlobalAttributes: () => [
    {
      types: ['bulletList', 'orderedList', 'taskList', 'blockquote'],
      attributes: { dir: { default: 'auto', parseHTML: () => 'auto' } },
    },
  ],
});

/** Markdown and HTML that the editor has no kind for: shown and kept as it is written. */
const Literal = Mark.create({
  name: 'literal',
  inclusive: false,
  excludes: '',
  renderHTML: () => ['span', 0],
});

/** All that a text can hold, images aside. */
export const documentKinds: Extensions = [
  StarterKit.configure({
    code: false,
    codeBlock: { enableTabIndentation: true, tabSize: 2 },
    heading: { levels: [1, 2, 3] },
    link: { openOnClick: false, HTMLAttributes: { target: '_blank', rel: 'noopener noreferrer' } },
    // Markdown has no way to write it.
    underline: false,
  }),
  // Code can be a link or bold too, as in Markdown. Literal it is in any case.
  Code.extend({ excludes: 'literal' }),
  MixedTaskList.configure({ HTMLAttributes: { class: 'contains-task-list' } }),
  TaskItem.configure({
    nested: true,
    // The list runs the way that its first letter says, and the box's name stands before the text.
    a11y: { checkboxLabel: ({ firstChild }) => firstChild?.textContent || 'Task' },
  }),
  Table.configure({ resizable: true, HTMLAttributes: { class: 'markdown-table' } }),
  TableRow,
  TableHeader.extend({ content: 'paragraph+' }),
  TableCell.extend({ content: 'paragraph+' }),
  Literal,
  MarkdownForm,
  TextDirection,
];
