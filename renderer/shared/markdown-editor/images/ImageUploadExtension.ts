import { Image } from '@tiptap/extension-image';
import { Plugin, Selection, type EditorState, type Transaction } from '@tiptap/pm/state';
import { VueNodeViewRenderer } from '@tiptap/vue-3';
import { acceptedImageFiles, isOfficeContent } from './accepted-images';
import type { ImageUploadOutcome } from './image-uploads';
import MarkdownEditorImageNodeView from './MarkdownEditorImageNodeView.vue';
import { imagePlaces, replaceImageSrc, settle } from './replace-image-src';
import { settledPreviews, startImageUpload } from './start-image-upload';

declare module '@tiptap/core' {
  interface Commands<ReturnType> {
    imageUpload: {
      /** Shows the image at once and uploads it meanwhile. */
      insertImageFromFile: (file: File) => ReturnType;
      /** False when there is no image file to take. */
      insertImagesFromDataTransfer: (transfer: DataTransfer | null) => ReturnType;
    };
  }
}

interface ImageUploadOptions {
  onUploadFinished: (outcome: ImageUploadOutcome) => void;
}

const sizeAttribute = (name: 'width' | 'height') => ({
  default: null,
  parseHTML: (element: HTMLElement) =>
    Number.parseInt(element.getAttribute(name) ?? '', 10) || null,
  renderHTML: (attributes: Record<string, unknown>) =>
    attributes[name] ? { [name]: attributes[name] } : {},
});

export const ImageUploadExtension = Image.extend<ImageUploadOptions>({
  name: 'image',

  addOptions() {
    return {
      ...this.parent?.(),
      inline: true,
      allowBase64: true,
      HTMLAttributes: { class: 'markdown-image' },
      onUploadFinished: () => undefined,
    };
  },

  addAttributes() {
    return {
      ...this.parent?.(),
      width: sizeAttribute('width'),
      height: sizeAttribute('height'),
    };
  },

  addNodeView: () => VueNodeViewRenderer(MarkdownEditorImageNodeView),

  addCommands() {
    const { editor, options } = this;

    const holder = {
      settle: (previewUrl: string, url: string | null) =>
        replaceImageSrc(editor, previewUrl, url) > 0,
      onUploadFinished: options.onUploadFinished,
    };

    return {
      ...this.parent?.(),
      insertImageFromFile:
        (file) =>
        ({ commands, dispatch }) => {
          if (!dispatch) return true;
          commands.setImage({ src: startImageUpload(file, holder), alt: file.name });
          return true;
        },
      insertImagesFromDataTransfer:
        (transfer) =>
        ({ dispatch }) => {
          const files = acceptedImageFiles(transfer);
          if (files.length && dispatch) {
            setTimeout(() => {
              if (editor.isDestroyed) return;
              for (const file of files) editor.commands.insertImageFromFile(file);
            });
          }
          return files.length > 0;
        },
    };
  },

  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      ...(this.parent?.() ?? []),
      new Plugin({
        appendTransaction: (transactions, _before, state) => settleReturned(transactions, state),
        props: {
          handleDrop(view, event, _slice, moved) {
            if (moved || !acceptedImageFiles(event.dataTransfer).length) return false;
            event.preventDefault();
            const place = view.posAtCoords({ left: event.clientX, top: event.clientY });
            if (place) {
              const near = Selection.near(view.state.doc.resolve(place.pos));
              view.dispatch(view.state.tr.setSelection(near));
            }
            view.focus();
            return editor.commands.insertImagesFromDataTransfer(event.dataTransfer);
          },
          handlePaste(_view, event) {
            const { clipboardData } = event;
            if (isOfficeContent(clipboardData) || !acceptedImageFiles(clipboardData).length) {
              return false;
            }
            event.preventDefault();
            return editor.commands.insertImagesFromDataTransfer(clipboardData);
          },
        },
      }),
    ];
  },
});

/** What "undo", "redo" or a paste brought back with the address that it had during its upload. */
function settleReturned(
  transactions: readonly Transaction[],
  state: EditorState,
): Transaction | undefined {
  if (!settledPreviews.size) return undefined;
  const places = new Set<number>();
  for (const [index, { mapping }] of transactions.entries()) {
    const later = transactions.slice(index + 1);
    const toNow = (place: number) =>
      later.reduce((moved, transaction) => transaction.mapping.map(moved), place);
    mapping.maps.forEach((map, step) => {
      const rest = mapping.slice(step + 1);
      map.forEach((_oldStart, _oldEnd, start, end) => {
        const [from, to] = [toNow(rest.map(start, -1)), toNow(rest.map(end))];
        for (const place of imagePlaces(state.doc, from, to, (src) => settledPreviews.has(src))) {
          places.add(place);
        }
      });
    });
  }
  if (!places.size) return undefined;
  const { tr } = state;
  for (const place of [...places].toSorted((left, right) => right - left)) {
    settle(tr, place, settledPreviews.get(`${state.doc.nodeAt(place)?.attrs.src}`) ?? null);
  }
  return tr.setMeta('addToHistory', false);
}
