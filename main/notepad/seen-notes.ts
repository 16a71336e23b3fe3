import { ifMissing } from '@main/shared/files/missing-files';
import { readFile, stat } from 'node:fs/promises';

/** By path, the state in which this app last read or wrote each note. */
const seen = new Map<string, string>();

async function stateOf(note: string): Promise<string | null> {
  const found = await ifMissing(stat(note), null);
  return found && `${found.ino} ${found.size} ${found.mtimeMs}`;
}

export async function rememberNote(note: string): Promise<void> {
  const state = await stateOf(note);
  if (state) seen.set(note, state);
  else seen.delete(note);
}

/** What another program has put in the note's place since; null when nothing was. */
export async function readUnseenNote(note: string): Promise<Buffer | null> {
  const state = await stateOf(note);
  // One that moved to its account's new id is known by its former path.
  if (!state || [...seen.values()].includes(state)) return null;
  return readFile(note);
}
