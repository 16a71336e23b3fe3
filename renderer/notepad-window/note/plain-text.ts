import type { Node } from '@tiptap/pm/model';
import { linesOf } from '@shared/markdown-editor/plain-text';

export const plainTextOf = (
  { content }: Node,
  { from, to } = { from: 0, to: content.size },
): string => linesOf(content, from, to).trim();
