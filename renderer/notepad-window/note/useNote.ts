import type { NoteReadError } from '@common/notepad/records';
import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import {
  hasPreviewImages,
  pendingImageUploads,
  withoutPreviewImages,
  withSettledImage,
  type ImageUploadOutcome,
} from '@shared/markdown-editor/images/image-uploads';
import { createLatestOnly } from '@shared/page/latest-only';
import { pageBridge } from '@shared/page/page-bridge';
import { useLogger } from '@shared/page/useLogger';
import { computed, onScopeDispose, ref, watch } from 'vue';
import { ownerOf, openNote, type NoteOwnerId, type OpenedNote } from './open-note';
import { soonEnded } from './soon-ended';

const AUTOSAVE_DELAY_MS = 1000;
/** For who types without a pause. */
const LONGEST_UNSAVED_MS = 2000;
/** Until a disk that refused is asked again. */
const RETRY_MS = 5000;

interface NoteOptions {
  /** The account changes: what belongs to the shown note ends here. */
  onLeave(): void;
  /** The shown text goes to the disk. */
  onSave(): void;
  /** A note was put into the editor. */
  onLoaded(opened: OpenedNote): void;
}

export type Note = ReturnType<typeof useNote>;

interface LeftBehind {
  readonly content: string;
  /** It was tried, and couldn't be written. */
  hasFailed: boolean;
}

/** The current account's note: its text, and when it is read and written. */
export function useNote({ onLeave, onSave, onLoaded }: NoteOptions) {
  const logger = useLogger();
  const accounts = useAccountStore();
  const accountId = computed(() => ownerOf(accounts.currentAccount));

  const text = ref('');
  /** The account that the shown text belongs to; nothing is saved without it. */
  const loaded = ref<{ owner: NoteOwnerId } | null>(null);
  const loadError = ref<NoteReadError['error'] | null>(null);
  const isSaving = ref(false);
  const hasSaveFailed = ref(false);
  const hasUnsavedEdits = ref(false);
  const lastSaved = ref<Date | null>(null);
  /** Texts of accounts that the person left, until they are written with all their images. */
  const leftBehind = new Map<NoteOwnerId, LeftBehind>();
  const loads = createLatestOnly();
  const saves = createLatestOnly();
  let autosave: ReturnType<typeof setTimeout> | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let unsavedSince: number | undefined;
  let lastEdit = 0;

  const log = (message: string, data: Record<string, unknown>): void =>
    void logger.error('Notepad', message, data);

  async function loadNote(): Promise<void> {
    const isLatest = loads.start();
    loaded.value = null;
    const opened = await openNote(accountId.value);
    if (isLatest()) show(opened);
  }

  function show(opened: OpenedNote): void {
    const { owner, answer } = opened;
    if ('error' in answer) {
      const { error, code } = answer;
      text.value = '';
      loadError.value = error === 'unreadable' ? error : 'read-failed';
      log('Note not opened', { error, code });
      return;
    }
    const kept = leftBehind.get(owner);
    leftBehind.delete(owner);
    text.value = kept?.content ?? answer.content;
    hasUnsavedEdits.value = kept !== undefined;
    hasSaveFailed.value = kept?.hasFailed ?? false;
    loadError.value = null;
    loaded.value = { owner };
    onLoaded(opened);
  }

  /** Shows a note that was opened before the page, unless another account's is wanted by now. */
  function begin(opened: OpenedNote): void {
    if (opened.owner === accountId.value) show(opened);
    else void loadNote();
  }

  /**
   * Writes the text to the account that it was read for. Answers whether it is on the disk. What the
   * person didn't ask for shows only its outcome.
   */
  async function saveNote({ isQuiet = false } = {}): Promise<boolean> {
    clearTimeout(autosave);
    unsavedSince = undefined;
    const note = loaded.value;
    if (!note) {
      void logger.info('Notepad', 'No note loaded (account switching); save skipped');
      return false;
    }
    const isLatest = saves.start();
    const content = text.value;
    isSaving.value = !isQuiet;
    onSave();
    const isSaved = await writeNote(note.owner, content);
    if (!isLatest()) return isSaved;
    isSaving.value = false;
    hasSaveFailed.value = !isSaved;
    if (isSaved) {
      lastSaved.value = new Date();
      hasUnsavedEdits.value = text.value !== content;
    }
    return isSaved;
  }

  async function writeNote(owner: NoteOwnerId, content: string): Promise<boolean> {
    try {
      const answer = await pageBridge().saveNotepad?.({
        // A preview's address means nothing once this page is gone; the final one is saved when it comes.
        content: withoutPreviewImages(content),
        lacksImages: hasPreviewImages(content),
        accountName: owner,
      });
      if (answer?.success) return true;
      log('Error saving content', { error: answer?.error ?? 'The note could not be written' });
    } catch (error) {
      log('Error saving content', { error: messageOf(error) });
    }
    retry ??= setTimeout(() => {
      retry = undefined;
      void saveEverything({ isQuiet: true });
    }, RETRY_MS);
    return false;
  }

  const hasUnsavedText = (): boolean =>
    hasUnsavedEdits.value || hasSaveFailed.value || leftBehind.size > 0;

  /** Everything that isn't on the disk yet, this note and those left behind. */
  async function saveEverything(how = {}): Promise<boolean> {
    const isSaved = !(hasUnsavedEdits.value || hasSaveFailed.value) || (await saveNote(how));
    const areWritten = await Promise.all([...leftBehind.keys()].map(writeLeftBehind));
    return areWritten.every(Boolean) && isSaved;
  }

  async function writeLeftBehind(owner: NoteOwnerId): Promise<boolean> {
    const entry = leftBehind.get(owner);
    if (!entry) return true;
    const isWritten = await writeNote(owner, entry.content);
    entry.hasFailed = !isWritten;
    const isComplete = isWritten && !hasPreviewImages(entry.content);
    if (isComplete && leftBehind.get(owner) === entry) leftBehind.delete(owner);
    return isWritten;
  }

  /** The editor has seen to the shown note; the image may also belong to one that was left. */
  function settleImage(outcome: ImageUploadOutcome): void {
    for (const [owner, { content }] of leftBehind) {
      if (!content.includes(outcome.previewUrl)) continue;
      leftBehind.set(owner, { content: withSettledImage(content, outcome), hasFailed: false });
      void writeLeftBehind(owner);
    }
  }

  /** Images of these texts are on their way to the service. */
  const lacksImages = (): boolean =>
    pendingImageUploads.size > 0 &&
    [text.value, ...[...leftBehind.values()].map(({ content }) => content)].some(hasPreviewImages);

  /** Completes when no image is on its way any more; false when a slow one is left behind. */
  async function imagesSettled(): Promise<boolean> {
    await soonEnded(lacksImages);
    return !lacksImages();
  }

  function edit(markdown: string): void {
    const now = Date.now();
    const isFirst = now - lastEdit > AUTOSAVE_DELAY_MS;
    const hasNewImage = hasPreviewImages(markdown) && !hasPreviewImages(text.value);
    lastEdit = now;
    text.value = markdown;
    // An image that arrives while the editor still holds the note of the account before.
    if (!loaded.value) return;
    hasUnsavedEdits.value = true;
    // The app asks before it quits over a text that the disk refuses or an image on its way: it has
    // to know of them before anybody can quit.
    if (isFirst || hasNewImage) void saveNote({ isQuiet: true });
    unsavedSince ??= now;
    const left = unsavedSince + LONGEST_UNSAVED_MS - now;
    clearTimeout(autosave);
    autosave = setTimeout(() => void saveNote(), Math.min(AUTOSAVE_DELAY_MS, left));
  }

  /** Shows another text in the note's place; it counts as saved. */
  function replaceText(markdown: string): void {
    clearTimeout(autosave);
    text.value = markdown;
    hasUnsavedEdits.value = hasSaveFailed.value = false;
  }

  function leaveNote(): void {
    const former = loaded.value;
    const content = text.value;
    const mustSave =
      former && (hasUnsavedEdits.value || hasSaveFailed.value || hasPreviewImages(content));
    clearTimeout(autosave);
    onLeave();
    saves.cancel();
    isSaving.value = false;
    loaded.value = null;
    // From here on that text is among those left behind.
    hasUnsavedEdits.value = hasSaveFailed.value = false;
    lastSaved.value = null;
    text.value = '';
    loadError.value = null;
    if (mustSave && content.trim()) {
      // Kept until it is written: the person may be back before that.
      leftBehind.set(former.owner, { content, hasFailed: false });
      void writeLeftBehind(former.owner);
    }
  }

  watch(accountId, (id, formerId) => {
    if (!id) return;
    void logger.info('Notepad', 'Account changed, reloading notepad', { from: formerId, to: id });
    leaveNote();
    // A slow disk mustn't hold up who wants to write in the next note.
    void loadNote();
  });
  onScopeDispose(() => {
    clearTimeout(autosave);
    clearTimeout(retry);
  });

  return {
    accountId,
    text,
    loaded,
    loadError,
    isSaving,
    hasSaveFailed,
    lastSaved,
    hasText: computed(() => text.value.trim() !== ''),
    /** Whether the text of this account is in the editor now. */
    isShown: (owner: NoteOwnerId) => loaded.value !== null && loaded.value.owner === owner,
    begin,
    loadNote,
    saveNote,
    hasUnsavedEdits,
    hasUnsavedText,
    saveEverything,
    lacksImages,
    imagesSettled,
    settleImage,
    edit,
    replaceText,
  };
}
