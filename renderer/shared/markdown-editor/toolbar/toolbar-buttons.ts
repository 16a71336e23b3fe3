import type { ChainedCommands, Editor } from '@tiptap/core';
import { redoDepth, undoDepth } from '@tiptap/pm/history';
import type { Icon } from '@shared/kit/icons';
import { toggleCodeBlock } from '../toggle-code-block';
import {
  IconBlockquote,
  IconBold,
  IconBulletList,
  IconCode,
  IconHorizontalRule,
  IconItalic,
  IconNumberedList,
  IconRedo,
  IconStrikethrough,
  IconTaskList,
  IconUndo,
} from './toolbar-icons';

export interface ToolbarButton {
  title: string;
  /** An icon, or letters. */
  face: Icon | string;
  run: (chain: ChainedCommands, editor: Editor) => ChainedCommands;
  isActive?: (editor: Editor) => boolean;
  isDisabled?: (editor: Editor) => boolean;
}

const heading = (level: 1 | 2 | 3): ToolbarButton => ({
  title: `Heading ${level}`,
  face: `H${level}`,
  run: (chain) => chain.toggleHeading({ level }),
  isActive: (editor) => editor.isActive('heading', { level }),
});

/** Code over several blocks is a block of its own. */
function toggleCode(chain: ChainedCommands, editor: Editor): ChainedCommands {
  const { $from, $to } = editor.state.selection;
  const isInline = $from.sameParent($to) && !editor.isActive('codeBlock');
  return isInline ? chain.toggleCode() : toggleCodeBlock(chain);
}

/** Before the buttons that open a dialog. */
export const FORMAT_BUTTONS: readonly (readonly ToolbarButton[])[] = [
  [
    {
      title: 'Bold',
      face: IconBold,
      run: (chain) => chain.toggleBold(),
      isActive: (editor) => editor.isActive('bold'),
    },
    {
      title: 'Italic',
      face: IconItalic,
      run: (chain) => chain.toggleItalic(),
      isActive: (editor) => editor.isActive('italic'),
    },
    {
      title: 'Strikethrough',
      face: IconStrikethrough,
      run: (chain) => chain.toggleStrike(),
      isActive: (editor) => editor.isActive('strike'),
    },
  ],
  [heading(1), heading(2), heading(3)],
  [
    {
      title: 'Bullet list',
      face: IconBulletList,
      run: (chain) => chain.toggleBulletList(),
      isActive: (editor) => editor.isActive('bulletList'),
    },
    {
      title: 'Numbered list',
      face: IconNumberedList,
      run: (chain) => chain.toggleOrderedList(),
      isActive: (editor) => editor.isActive('orderedList'),
    },
    {
      title: 'Task list',
      face: IconTaskList,
      run: (chain) => chain.toggleTaskList(),
      isActive: (editor) => editor.isActive('taskList'),
    },
    {
      title: 'Code',
      face: IconCode,
      run: toggleCode,
      isActive: (editor) => editor.isActive('codeBlock') || editor.isActive('code'),
    },
    {
      title: 'Blockquote',
      face: IconBlockquote,
      run: (chain) => chain.toggleBlockquote(),
      isActive: (editor) => editor.isActive('blockquote'),
    },
  ],
  [
    {
      title: 'Horizontal rule',
      face: IconHorizontalRule,
      run: (chain) => chain.setHorizontalRule(),
    },
  ],
];

export const HISTORY_BUTTONS: readonly ToolbarButton[] = [
  {
    title: 'Undo',
    face: IconUndo,
    run: (chain) => chain.undo(),
    isDisabled: ({ state }) => !undoDepth(state),
  },
  {
    title: 'Redo',
    face: IconRedo,
    run: (chain) => chain.redo(),
    isDisabled: ({ state }) => !redoDepth(state),
  },
];
