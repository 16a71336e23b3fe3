import type { DraftName } from '@common/shell/records';
import { onScopeDispose, ref } from 'vue';
import { pause } from './pause';
import { saveBeforeQuit, saveBeforeQuitQuestion } from './save-before-quit';

/** Counted from the first key: who types on and on would otherwise never be kept. */
const TYPING_MS = 300;
/** Until a disk that refused is asked again. */
const RETRY_MS = 5000;
/** A disk that doesn't answer holds nothing else up. */
const DISK_LIMIT_MS = 1000;

/** What earlier windows left when the app ended, the latest first. */
export async function loadDrafts(name: DraftName): Promise<string[]> {
  try {
    const drafts: unknown = JSON.parse((await window.desktop.getKeptDraft(name)) ?? '[]');
    return Array.isArray(drafts) ? drafts.filter((draft) => typeof draft === 'string') : [];
  } catch {
    return [];
  }
}

/**
 * Has the app keep what a window is writing. Only who says so lets go of it: however else the window or
 * the app ends, the next window goes on where this one was.
 */
export function useKeptDraft(
  name: DraftName,
  /** Null while there is nothing. */
  currentDraft: () => string | null,
  /** Those that this window isn't about; they wait for a later one. */
  waitingDrafts: readonly string[],
) {
  const { keepDraft } = window.desktop;
  /** The disk refused it: so far, only this window has it. */
  const isUnsaved = ref(false);
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let isDone = false;
  let isQuitting = false;

  const write = (draft: string | null): Promise<boolean> => {
    const drafts = draft === null ? waitingDrafts : [draft, ...waitingDrafts];
    return keepDraft(name, drafts.length ? JSON.stringify(drafts) : null);
  };

  function keepSoon(delay = TYPING_MS): void {
    if (!isDone) waiting ??= setTimeout(() => void keep(), delay);
  }

  async function keep(): Promise<void> {
    clearTimeout(waiting);
    waiting = undefined;
    if (isDone) return;
    isUnsaved.value = !(await write(currentDraft()));
    if (isUnsaved.value) keepSoon(RETRY_MS);
  }

  /** Answers once the disk knows what is about to be sent. */
  async function keepForSending(): Promise<void> {
    await Promise.race([keep(), pause(DISK_LIMIT_MS)]);
  }

  function end(draft: string | null): void {
    if (isDone) return;
    isDone = true;
    clearTimeout(waiting);
    void write(draft);
  }

  const quitEndings = [
    saveBeforeQuitQuestion(keep),
    saveBeforeQuit(() => {
      isQuitting = true;
      return keep();
    }),
  ];
  /** Closed by the system's own key, say, which asks nobody. */
  const leave = (): void => void (isQuitting || end(currentDraft()));
  window.addEventListener('pagehide', leave);
  onScopeDispose(() => {
    leave();
    for (const forgetQuit of quitEndings) forgetQuit();
    window.removeEventListener('pagehide', leave);
  });

  return { isUnsaved, keep, keepSoon, keepForSending, forget: () => end(null) };
}

export type KeptDraft = ReturnType<typeof useKeptDraft>;
