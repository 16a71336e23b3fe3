import type { NoteReadResult } from '@common/notepad/records';
import { errorCode, RENAME_PAUSES } from '@main/shared/files/busy-files';
import { writeStateFile } from '@main/shared/files/state-file';
import { KeyedQueues } from '@main/shared/queues/keyed-queues';
import { readFile } from 'node:fs/promises';
import { rememberNote } from './seen-notes';

const writes = new KeyedQueues();
let temporaryFiles = 0;

/**
 * Never fails: what can't be read as text must not be taken for an empty note. Waits for the writes
 * under way, or who comes back at once would go on with the text before them.
 */
export function readNoteForEditing(note: string): Promise<NoteReadResult> {
  return writes.run(note, () => readNote(note));
}

async function readNote(note: string): Promise<NoteReadResult> {
  let bytes: Buffer;
  try {
    bytes = await readFile(note);
    rememberNote(note, bytes);
  } catch (error) {
    const code = errorCode(error);
    return code === 'ENOENT' ? { isNew: true } : { error: 'read-failed', code };
  }
  if (bytes.includes(0)) return { error: 'unreadable', code: 'NUL_BYTES' };
  try {
    return { content: new TextDecoder('utf-8', { fatal: true }).decode(bytes) };
  } catch {
    return { error: 'unreadable', code: 'NOT_UTF8' };
  }
}

/**
 * Replaces the note by the text, or leaves it as it is. Of two writes the later one lands last.
 * `prepare` runs right before, when the earlier writes are done.
 */
export function writeNoteAtomically(
  note: string,
  text: string,
  prepare?: () => Promise<unknown>,
): Promise<void> {
  return writes.run(note, async () => {
    await prepare?.();
    temporaryFiles += 1;
    await writeStateFile(note, text, {
      temporaryPath: `${note}.${process.pid}.${temporaryFiles}.tmp`,
      renamePauses: RENAME_PAUSES,
    });
    rememberNote(note, text);
  });
}

/** Completes when no write is under way; their failures are their callers'. */
export const noteWritesDone = (): Promise<void> => writes.idle();
