import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';

/** A text of some 20 kB; below this, the layout of all of it takes no time. */
const MANY_BLOCKS = 300;

/**
 * Lays out the blocks of a long text only when they are seen, all but the one with the cursor: the
 * browser loses a cursor in a new block that it hasn't laid out yet.
 */
export const LazyLayout = Extension.create({
  name: 'lazyLayout',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        attributes: ({ doc }): Record<string, string> =>
          doc.childCount < MANY_BLOCKS ? {} : { class: 'laid-out-when-seen' },
        decorations({ doc, selection: { $head } }) {
          if (doc.childCount < MANY_BLOCKS || !$head.depth) return null;
          const block = Decoration.node($head.before(1), $head.after(1), { class: 'has-cursor' });
          return DecorationSet.create(doc, [block]);
        },
      },
    }),
  ],
});
