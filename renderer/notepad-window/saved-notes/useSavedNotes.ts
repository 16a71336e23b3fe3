import { messageOf } from '@common/errors/message-of';
import type { NotepadLinkedResource } from '@common/notepad/records';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createLatestOnly } from '@shared/page/latest-only';
import { pageBridge } from '@shared/page/page-bridge';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { nextTick, ref, watch } from 'vue';
import type { NoteOwnerId } from '../note/open-note';
import type { Note } from '../note/useNote';
import type { SavedNote } from './SavedNotesPanel.vue';

const PANEL_WIDTH = 280;

interface SavedNotesOptions {
  note: Note;
  keepLink(owner: NoteOwnerId, link: NotepadLinkedResource | null): Promise<void>;
  /** Another text stands in the editor: the person begins at its start. */
  startAtTop(): void;
  /** Has the panel list again. */
  listAgain(): void;
}

/** Why a note couldn't go to the saved ones; null when it did. */
type ArchiveFailure = 'unsaved' | 'failed' | null;

/** Moving notes between the editor and the saved ones. */
export function useSavedNotes({ note, keepLink, startAtTop, listAgain }: SavedNotesOptions) {
  const logger = useLogger();
  const toasts = useToasts();
  const { alertState, showError, showConfirm, handleCancel } = useAlert();
  const isPanelOpen = ref(false);
  /** The editor waits meanwhile: what is typed now would be lost with the old text. */
  const isMoving = ref(false);
  /** Stands in the saved notes as well, so another note may replace it unasked. */
  let openedText: string | null = null;
  const openings = createLatestOnly();

  const log = (message: string, error: unknown): void =>
    void logger.error('Notepad', message, { error: messageOf(error) });

  watch(isPanelOpen, (open) => {
    void pageBridge()
      .toggleNotepadPanel?.({ open, panelWidth: PANEL_WIDTH })
      .catch((error: unknown) => log('The panel could not be opened or closed', error));
  });

  async function whileMoving(
    work: (owner: NoteOwnerId) => Promise<ArchiveFailure>,
  ): Promise<ArchiveFailure> {
    const owner = note.loaded.value?.owner;
    if (owner === undefined || isMoving.value) return null;
    isMoving.value = true;
    try {
      return await work(owner);
    } finally {
      isMoving.value = false;
      // A message about it gives the keyboard back to where it was: by then, to the text.
      await nextTick();
    }
  }

  /** Files the note as it stands in the editor. */
  async function archive(owner: NoteOwnerId): Promise<ArchiveFailure> {
    // An image that is still on its way would be missing in the saved note for good.
    if (!(await note.imagesSettled())) return 'unsaved';
    if (!note.isShown(owner) || !(await note.saveNote())) return 'unsaved';
    const answer = await pageBridge().archiveNotepad?.({ accountName: owner });
    if (answer?.success) return null;
    log('Error archiving notepad', answer?.error ?? 'No answer');
    return 'failed';
  }

  async function archiveAndStartNew(): Promise<void> {
    if (!pageBridge().archiveNotepad) {
      await showError("Couldn't archive the note. Restart the app and try again.");
      return;
    }
    const failure = await whileMoving(async (owner) => {
      const problem = await archive(owner).catch((error: unknown) => {
        log('Error archiving notepad', error);
        return 'failed' as const;
      });
      if (problem || !note.isShown(owner)) return problem;
      note.replaceText('');
      note.lastSaved.value = new Date();
      // The saved note took the link along.
      await keepLink(owner, null);
      if (note.isShown(owner)) startAtTop();
      return null;
    });
    if (failure) await showError("Couldn't archive the note. Try again.");
  }

  async function startAfterUnreadable(): Promise<void> {
    const accountName = note.accountId.value;
    const isConfirmed = await showConfirm(
      "The note that couldn't be opened is moved to Saved notes exactly as it is, and an empty note opens here.",
      { title: 'Start a new note?', confirmText: 'Start a new note' },
    );
    if (!isConfirmed || note.accountId.value !== accountName) return;
    try {
      const answer = await pageBridge().setAsideUnreadableNotepad?.({ accountName });
      if (!answer?.success) throw new Error(answer?.error ?? 'No answer');
    } catch (error) {
      log('Error setting the unreadable note aside', error);
      await showError("Couldn't move the note to Saved notes, so nothing was changed. Try again.");
      return;
    }
    if (note.accountId.value !== accountName) return;
    listAgain();
    await note.loadNote();
  }

  async function openSavedNote({ archivePath }: SavedNote): Promise<void> {
    const owner = note.loaded.value?.owner;
    if (owner === undefined) {
      await showError(
        "Your current note couldn't be opened, so a saved note can't replace it yet. Try again first, or start a new note.",
      );
      return;
    }
    const isLatest = openings.start();
    try {
      const saved = await pageBridge().loadNotepadArchive?.({ accountName: owner, archivePath });
      if (!isLatest() || !note.isShown(owner)) return;
      if (!saved?.success) {
        await showError("Couldn't open that saved note. The file may have been deleted.");
        return;
      }
      const current = note.text.value;
      const mustKeep = current.trim() !== '' && current !== saved.content && current !== openedText;
      if (mustKeep && !((await confirmReplacing()) && isLatest())) return;
      const failure = await whileMoving((shown) => replaceNote(shown, saved, mustKeep));
      if (!failure) return;
      const what = failure === 'unsaved' ? 'save' : 'archive';
      await showError(`Couldn't ${what} the current note, so the saved note wasn't opened.`);
    } catch (error) {
      log('Error loading archived note', error);
      await showError("Couldn't open that saved note. Try again.");
    }
  }

  const confirmReplacing = (): Promise<boolean> =>
    showConfirm('Your current note will be moved to Saved notes so this one can open.', {
      title: 'Move current note to Saved notes?',
      confirmText: 'Move and open',
    });

  async function replaceNote(
    owner: NoteOwnerId,
    { content, linkedResource }: { content: string; linkedResource: NotepadLinkedResource | null },
    mustKeep: boolean,
  ): Promise<ArchiveFailure> {
    const failure = mustKeep ? await archive(owner) : null;
    if (failure || !note.isShown(owner)) return failure;
    // However this ends, the text must not stand there with the link of the one before it.
    await keepLink(owner, null);
    if (!note.isShown(owner)) return null;
    note.replaceText(content);
    openedText = content;
    await note.saveNote();
    await keepLink(owner, linkedResource);
    if (!note.isShown(owner)) return null;
    isPanelOpen.value = false;
    startAtTop();
    toasts.success(
      mustKeep ? 'Saved note opened. Your previous note was archived.' : 'Saved note loaded',
    );
    return null;
  }

  async function deleteSavedNote({ archivePath, preview }: SavedNote): Promise<void> {
    const accountName = note.accountId.value;
    const isConfirmed = await showConfirm(
      `Are you sure you want to permanently delete this note? This action cannot be undone.\n\n"${preview || 'Empty note'}"`,
      { title: 'Delete saved note', confirmText: 'Delete', isDanger: true },
    );
    if (!isConfirmed || note.accountId.value !== accountName) return;
    try {
      const answer = await pageBridge().deleteNotepadArchive?.({ accountName, archivePath });
      if (!answer?.success) {
        await showError("Couldn't delete that note. The file may already be gone.");
        return;
      }
      // It may have been the one that the editor's text also stood in.
      openedText = null;
      toasts.success('Note deleted');
      listAgain();
    } catch (error) {
      log('Error deleting archived note', error);
      await showError("Couldn't delete that note. Try again.");
    }
  }

  return {
    isPanelOpen,
    isMoving,
    archiveAndStartNew,
    startAfterUnreadable,
    openSavedNote,
    deleteSavedNote,

    /** Another account's note comes: what was asked about this one must not happen to that one. */
    leaveNote(): void {
      openings.cancel();
      openedText = null;
      if (alertState.type === 'confirm') handleCancel();
    },
  };
}
