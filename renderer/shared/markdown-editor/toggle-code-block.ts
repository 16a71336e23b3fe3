import type { ChainedCommands } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';

/** Several lines become one piece of code. */
export function toggleCodeBlock(chain: ChainedCommands): ChainedCommands {
  return chain.toggleCodeBlock().command(({ tr }) => joinSelectedCode(tr));
}

function joinSelectedCode(tr: Transaction): true {
  const { from, to } = tr.selection;
  const seams: number[] = [];
  tr.doc.nodesBetween(from, to, (node, position, parent, index) => {
    const isJoined = position > from && parent?.maybeChild(index - 1)?.type === node.type;
    if (node.type.spec.code && isJoined) seams.unshift(position);
  });
  const lineEnd = tr.doc.type.schema.text('\n');
  for (const seam of seams) tr.insert(seam - 1, lineEnd).join(seam + 1);
  return true;
}
