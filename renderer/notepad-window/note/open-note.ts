import type { AccountRecord } from '@common/accounts/records';
import type { CursorPosition, NoteLoadResult, NoteReadError } from '@common/notepad/records';
import { pageBridge } from '@shared/page/page-bridge';
import { useLogger } from '@shared/page/useLogger';

/** Whose note is meant; null is the note without an account. */
export type NoteOwnerId = string | null;

/** A note as it was read, or why it wasn't, with the person's place in it. */
export interface OpenedNote {
  owner: NoteOwnerId;
  answer: NoteLoadResult;
  scrollTop: number;
  cursor: CursorPosition | null;
}

export const ownerOf = (account: AccountRecord | null): NoteOwnerId =>
  account?.uuid ?? account?._id ?? null;

export async function openNote(owner: NoteOwnerId): Promise<OpenedNote> {
  const accountName = owner;
  const bridge = pageBridge();
  const failed: NoteReadError = { error: 'read-failed', code: null };
  const [answer, scrollTop, cursor] = await Promise.all([
    bridge.loadNotepad?.({ accountName }).catch(() => failed),
    attempt(bridge.getNotepadScrollPosition?.({ accountName })),
    attempt(bridge.getNotepadCursorPosition?.({ accountName })),
  ]);
  return { owner, answer: answer ?? failed, scrollTop: scrollTop ?? 0, cursor };
}

/** A lost position is no reason to bother anybody. */
export async function attempt<Answer>(call: Promise<Answer> | undefined): Promise<Answer | null> {
  try {
    return (await call) ?? null;
  } catch (error) {
    void useLogger().warn('Notepad', 'The position could not be kept', { error: String(error) });
    return null;
  }
}
