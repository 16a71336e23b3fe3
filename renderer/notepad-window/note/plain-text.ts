import type { Node } from '@tiptap/pm/model';

const isLineBreak = ({ type }: Node): boolean => type.name === 'hardBreak';

/** Line by line. The editor's own plain text has blank lines for each level of a list. */
export const plainTextOf = (doc: Node, { from, to } = { from: 0, to: doc.content.size }): string =>
  doc.textBetween(from, to, '\n', (leaf) => (isLineBreak(leaf) ? '\n' : '')).trim();
