import type { Fragment, Node } from '@tiptap/pm/model';

const textOfLeaf = ({ type }: Node): string => (type.name === 'hardBreak' ? '\n' : '');

/** Line by line. The editor's own plain text has blank lines for each level of a list. */
export const linesOf = (content: Fragment, from = 0, to = content.size): string =>
  content.textBetween(from, to, '\n', textOfLeaf);
