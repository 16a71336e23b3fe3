import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createLatestOnly } from '@shared/page/latest-only';
import { useAlert } from '@shared/page/useAlert';
import { onScopeDispose, ref, watch, type Ref } from 'vue';
import { soonEnded } from './note/soon-ended';
import type { Note } from './note/useNote';

interface ClosingOptions {
  note: Note;
  isExporting: Readonly<Ref<boolean>>;
  /** Images of the note are on their way. */
  isUploading: Readonly<Ref<boolean>>;
  /** The window closes now. */
  onClose(): void;
}

/** Closes the window once nothing in it would be lost, or its person has seen what would be. */
export function useClosing({ note, isExporting, isUploading, onClose }: ClosingOptions) {
  const toasts = useToasts();
  const { alertState } = useAlert();
  const { hasSaveFailed, lastSaved } = note;

  /** Images and exports that are still on their way hold the window for a moment. */
  const isClosing = ref(false);
  const closings = createLatestOnly();
  let wasCloseRefused = false;
  let wasToldOfImages = false;
  /** The person has closed over what couldn't be finished. */
  let isGivenUp = false;

  /** Something that would be lost with the window. */
  const isUnfinished = (): boolean =>
    note.hasUnsavedText() || isExporting.value || isUploading.value;

  /** Also what is typed while a slow disk writes. */
  async function saveLastWords(): Promise<boolean> {
    let isSaved: boolean;
    do isSaved = await note.saveEverything();
    while (isSaved && note.hasUnsavedEdits.value);
    return isSaved;
  }

  /** What can't be saved holds the window open once, so that the person sees it. */
  async function close(): Promise<void> {
    // A second press counts only once its person could see what came of the first.
    if (isClosing.value) return;
    isClosing.value = true;
    const isWanted = closings.start();
    // Who writes on meanwhile has changed their mind.
    const goOn = (): void => stay();
    window.addEventListener('beforeinput', goOn);
    const mayLeave = (await mayLeaveOthers(isWanted)) && (await mayLeaveTexts());
    window.removeEventListener('beforeinput', goOn);
    if (!isWanted()) return;
    isClosing.value = false;
    if (!mayLeave) return;
    // One that came while a slow disk was writing.
    if (isUploading.value && !wasToldOfImages) return close();
    isGivenUp = isUnfinished();
    onClose();
    window.desktop.closeNotepadWindow();
  }

  /** The person goes on with the notepad. */
  function stay(): void {
    closings.cancel();
    isClosing.value = false;
  }

  /** Gives images and exports a moment, and tells of what takes longer. */
  async function mayLeaveOthers(isWanted: () => boolean): Promise<boolean> {
    const wasExporting = isExporting.value;
    // The note learns at the end of an export where it went, or the person that it failed.
    const [areImagesThere] = await Promise.all([
      wasToldOfImages || note.imagesSettled(),
      soonEnded(() => isExporting.value),
    ]);
    if (!isWanted() || (wasExporting && alertState.isVisible)) return false;
    if (areImagesThere) return true;
    wasToldOfImages = true;
    toasts.warning('An image is still being uploaded. Closing again leaves it out of your note.');
    return false;
  }

  async function mayLeaveTexts(): Promise<boolean> {
    const isSaved = await saveLastWords();
    if (isSaved || wasCloseRefused) return true;
    wasCloseRefused = true;
    // The title tells of the shown note alone.
    if (!hasSaveFailed.value) {
      toasts.error(
        "Couldn't save another account's note. Closing again loses what you typed in it.",
      );
    }
    return false;
  }

  /** The system's own keys and menus close a window at once, with the last words in it. */
  function closeFromOutside(event: BeforeUnloadEvent): void {
    if (isGivenUp || !isUnfinished()) return;
    event.preventDefault();
    void close();
  }

  watch(lastSaved, () => (wasCloseRefused = false));
  watch(isUploading, () => (wasToldOfImages = false));
  window.addEventListener('beforeunload', closeFromOutside);
  onScopeDispose(() => window.removeEventListener('beforeunload', closeFromOutside));
  onScopeDispose(window.desktop.onNotepadAsked(stay));

  return { isClosing, close, stay };
}
