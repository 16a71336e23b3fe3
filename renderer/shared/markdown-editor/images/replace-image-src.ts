import type { Editor } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { messageOf } from '@common/errors/message-of';
import { useLogger } from '@shared/page/useLogger';

/**
 * Gives every image with the preview address its final one, or deletes it when there is none.
 * Answers how many there were.
 */
export function replaceImageSrc(
  editor: Editor | undefined,
  previewUrl: string,
  url: string | null,
): number {
  if (!editor || editor.isDestroyed) return 0;
  const { tr, doc } = editor.state;
  const places = imagePlaces(doc, 0, doc.content.size, (src) => src === previewUrl);
  if (!places.length) return 0;
  try {
    for (const place of places.toReversed()) settle(tr, place, url);
    // Undoing it would bring the dead address back.
    editor.view.dispatch(tr.setMeta('addToHistory', false));
    return places.length;
  } catch (error) {
    void useLogger().error('MarkdownEditor', 'Error updating an uploaded image:', messageOf(error));
    return 0;
  }
}

export function imagePlaces(
  doc: Node,
  from: number,
  to: number,
  matches: (src: string) => boolean,
): number[] {
  const places: number[] = [];
  doc.nodesBetween(from, to, (node, place) => {
    if (node.type.name === 'image' && matches(`${node.attrs.src}`)) places.push(place);
  });
  return places;
}

export function settle(tr: Transaction, place: number, url: string | null): void {
  if (url) tr.setNodeAttribute(place, 'src', url);
  else tr.delete(place, place + 1);
}
