import { ifMissing } from '@main/shared/files/missing-files';
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';

/**
 * By path, what this app last read or wrote as each note. Its text alone tells: network drives and
 * programs that copy files change dates and numbers.
 */
const seen = new Map<string, string>();

const digestOf = (content: Buffer | string): string =>
  createHash('sha256').update(content).digest('base64');

export function rememberNote(note: string, content: Buffer | string): void {
  seen.set(note, digestOf(content));
}

/** What another program has put in the note's place since; null when nothing was. */
export async function readUnseenNote(note: string): Promise<Buffer | null> {
  const bytes = await ifMissing(readFile(note), null);
  // One that moved to its account's new id is known by its former path.
  return bytes && ![...seen.values()].includes(digestOf(bytes)) ? bytes : null;
}
