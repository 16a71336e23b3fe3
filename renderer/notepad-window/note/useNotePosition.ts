import { isModalOpen } from '@shared/kit/dialogs/layers';
import { placeOnceRead } from '@shared/markdown-editor/markdown/place-once-read';
import type MarkdownEditor from '@shared/markdown-editor/MarkdownEditor.vue';
import { pageBridge } from '@shared/page/page-bridge';
import { nextTick, onScopeDispose, watch } from 'vue';
import { attempt, type NoteOwnerId, type OpenedNote } from './open-note';

const SAVE_DELAY_MS = 500;

interface PositionOptions {
  view: () => InstanceType<typeof MarkdownEditor> | null;
  /** Whose note is shown; undefined while none is. */
  owner: () => NoteOwnerId | undefined;
}

/** Where the person was in a note: kept while they write, and there again when the note opens. */
export function useNotePosition({ view, owner }: PositionOptions) {
  let cursorTimer: ReturnType<typeof setTimeout> | undefined;
  let scrollTimer: ReturnType<typeof setTimeout> | undefined;

  function saveCursor(): void {
    clearTimeout(cursorTimer);
    const accountName = owner();
    const state = view()?.editor?.state;
    if (accountName === undefined || !state) return;
    const { doc, selection } = state;
    const from = placeOnceRead(doc, selection.from);
    const to = selection.empty ? from : placeOnceRead(doc, selection.to);
    const position = { from, to };
    void attempt(pageBridge().saveNotepadCursorPosition?.({ position, accountName }));
  }

  function onEdit(): void {
    clearTimeout(cursorTimer);
    cursorTimer = setTimeout(saveCursor, SAVE_DELAY_MS);
  }

  function onScroll(): void {
    clearTimeout(scrollTimer);
    scrollTimer = setTimeout(() => {
      const [area, accountName] = [view()?.scrollArea, owner()];
      if (!area || accountName === undefined) return;
      const { scrollTop } = area;
      void attempt(pageBridge().saveNotepadScrollPosition?.({ scrollTop, accountName }));
    }, SAVE_DELAY_MS);
  }

  function cancel(): void {
    clearTimeout(cursorTimer);
    clearTimeout(scrollTimer);
  }

  /** Puts the person where they were; a new note starts at its beginning. */
  async function restore({ owner: accountName, scrollTop, cursor }: OpenedNote): Promise<void> {
    await editorReady();
    await nextTick();
    const [shown, editor] = [view(), view()?.editor];
    if (owner() !== accountName || !editor || editor.isDestroyed) return;
    // A note that took the place of an unreadable one has nothing of its own yet.
    if (cursor && !editor.isEmpty) {
      const end = editor.state.doc.content.size;
      const goOn = editor.chain();
      // The line that was begun last: Markdown has no empty one at its end.
      if (cursor.from > end) goOn.insertContentAt(end, { type: 'paragraph' });
      goOn.setTextSelection(cursor);
      goOn.setMeta('preventUpdate', true).setMeta('addToHistory', false).run();
    }
    // At once: keys may be waiting since before the text was drawn. What lies over the text keeps them.
    if (!isModalOpen()) editor.view.focus();
    if (shown?.scrollArea) shown.scrollArea.scrollTop = scrollTop;
  }

  function startAtTop(): void {
    const [shown, editor] = [view(), view()?.editor];
    if (!editor || editor.isDestroyed) return;
    // The new text reaches the editor with the next drawing.
    void nextTick(() => {
      editor.commands.focus('start');
      shown?.scrollArea?.scrollTo({ top: 0 });
    });
  }

  /** The editor comes in after the page. */
  function editorReady(): Promise<void> {
    return new Promise((resolve) => {
      const stop = watch(
        () => view()?.editor,
        (editor) => {
          if (!editor) return;
          resolve();
          void nextTick(() => stop());
        },
        { immediate: true },
      );
    });
  }

  watch(
    () => view()?.scrollArea,
    (area, _former, onCleanup) => {
      area?.addEventListener('scroll', onScroll, { passive: true });
      onCleanup(() => area?.removeEventListener('scroll', onScroll));
    },
    { immediate: true },
  );
  onScopeDispose(cancel);

  return { onEdit, saveCursor, restore, startAtTop, cancel };
}
