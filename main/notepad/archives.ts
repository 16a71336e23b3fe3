import type { ArchivedNote, NotepadArchiveEntry } from '@common/notepad/records';
import { errorCode, renameWithRetry } from '@main/shared/files/busy-files';
import { flushFile, flushFolder } from '@main/shared/files/flush';
import { ifMissing } from '@main/shared/files/missing-files';
import { mkdir, open, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import {
  archiveFolderFor,
  archivePathFor,
  sidecarOf,
  timestampIn,
  uniqueArchivePath,
} from './archive-names';
import { readMeta, type NotepadMeta } from './note-meta';

const PREVIEW_BYTES = 200;

/** The notes of some years are more files than a process may hold open. */
const READ_AT_ONCE = 50;

/** Files a copy of the note's bytes by the day. It is on the disk when this completes. */
export async function saveCopy(
  accountFolder: string,
  bytes: Buffer,
  { linkedResource }: NotepadMeta,
): Promise<string> {
  const now = new Date();
  await mkdir(archiveFolderFor(accountFolder, now), { recursive: true });
  const copy = uniqueArchivePath(archivePathFor(accountFolder, now));
  try {
    await writeFile(copy, bytes, { flag: 'wx' });
    // The note is emptied next: a power cut must find one of the two.
    await flushFile(copy);
    await flushFolder(path.dirname(copy));
    if (linkedResource) await writeFile(sidecarOf(copy), JSON.stringify({ linkedResource }));
  } catch (error) {
    // One that is there already is another note's.
    if (errorCode(error) !== 'EEXIST') await rm(copy, { force: true }).catch(() => undefined);
    throw error;
  }
  return copy;
}

/** Moves a note that can't be read as text out of the way, unchanged. */
export async function setAsideUnreadableNote(
  note: string,
  accountFolder: string | null,
): Promise<string> {
  if (!accountFolder) throw new Error('No account folder');
  const now = new Date();
  await mkdir(archiveFolderFor(accountFolder, now), { recursive: true });
  const target = uniqueArchivePath(archivePathFor(accountFolder, now, '-unreadable'));
  await renameWithRetry(note, target);
  return target;
}

/** Newest first; notes without a time come last. */
export async function listArchives(accountFolder: string): Promise<NotepadArchiveEntry[]> {
  const archives = path.join(accountFolder, 'archives');
  const entries = await ifMissing(readdir(archives, { recursive: true, withFileTypes: true }), []);
  const notes = entries.filter((entry) => entry.isFile() && entry.name.endsWith('.md'));
  const described: NotepadArchiveEntry[] = [];
  for (let start = 0; start < notes.length; start += READ_AT_ONCE) {
    const some = notes.slice(start, start + READ_AT_ONCE);
    const read = some.map(({ parentPath, name }) =>
      describe(accountFolder, path.join(parentPath, name)),
    );
    described.push(...(await Promise.all(read)));
  }
  return described.sort((one, other) => compareTexts(other.timestamp, one.timestamp));
}

async function describe(accountFolder: string, file: string): Promise<NotepadArchiveEntry> {
  const relative = path.relative(accountFolder, file);
  const days = relative.split(path.sep).slice(1, -1);
  return {
    path: relative,
    date: days.length === 3 ? days.join('-') : '',
    timestamp: timestampIn(path.basename(file)),
    preview: await previewOf(file),
  };
}

async function previewOf(file: string): Promise<string> {
  try {
    const handle = await open(file, 'r');
    try {
      const { buffer, bytesRead } = await handle.read(Buffer.alloc(PREVIEW_BYTES), 0);
      return buffer.toString('utf8', 0, bytesRead).replaceAll('\n', ' ').trim();
    } finally {
      await handle.close();
    }
  } catch {
    return '';
  }
}

const compareTexts = (one: string, other: string): number =>
  one === other ? 0 : one < other ? -1 : 1;

export async function readArchive(
  accountFolder: string | null,
  archivePath: string,
): Promise<Extract<ArchivedNote, { success: true }>> {
  const file = resolveArchive(accountFolder, archivePath);
  const content = await readFile(file, 'utf8');
  const { linkedResource = null } = readMeta(sidecarOf(file)) ?? {};
  return { success: true, content, linkedResource };
}

export async function deleteArchive(
  accountFolder: string | null,
  archivePath: string,
): Promise<void> {
  const file = resolveArchive(accountFolder, archivePath);
  await rm(file);
  await rm(sidecarOf(file), { force: true });
}

/** A path that a page hands back must not lead out of the account's notes. */
function resolveArchive(accountFolder: string | null, archivePath: string): string {
  const file = accountFolder && path.resolve(accountFolder, archivePath);
  if (!accountFolder || !file || !file.startsWith(path.resolve(accountFolder) + path.sep)) {
    throw new Error('Invalid archive path');
  }
  return file;
}
