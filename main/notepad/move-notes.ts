import { isValidAccountId } from '@main/shared/account-ids';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import { archivePathFor, sidecarOf, uniqueArchivePath } from './archive-names';
import { readMeta, type NoteMetadata } from './note-meta';
import { META_FILE, NOTE_FILE, notePlaceOf, notesFolderOf, type NotePlace } from './places';

const SIDECAR = '.json';

/**
 * Gives an account's notes to its new id, together with those that the new id has. Nothing else of
 * the notepad runs in between. What can't be moved stays where it is, for the next try.
 */
export function moveNotes(
  userFolder: string,
  from: string,
  to: string,
  metadata: NoteMetadata,
): void {
  if (!isValidAccountId(from) || !isValidAccountId(to)) throw new Error('Invalid account id');
  metadata.settle(from);
  metadata.settle(to);
  const oldFolder = notesFolderOf(userFolder, from);
  const newFolder = notesFolderOf(userFolder, to);
  if (from === to || !existsSync(oldFolder)) return;

  mkdirSync(newFolder, { recursive: true });
  moveCurrentNote(
    { note: path.join(oldFolder, NOTE_FILE), meta: path.join(oldFolder, META_FILE) },
    newFolder,
  );
  mergeNotesFolder(oldFolder, newFolder);
}

/**
 * A note that was written before anybody signed in becomes the account's, or one of its saved notes.
 * Answers whether there was one.
 */
export function adoptNote(userFolder: string, account: string, metadata: NoteMetadata): boolean {
  const { note, meta } = notePlaceOf(userFolder);
  if (isBlank(note)) return false;
  metadata.settle('');
  metadata.settle(account);
  const folder = notesFolderOf(userFolder, account);
  mkdirSync(folder, { recursive: true });
  moveCurrentNote({ note, meta }, folder);
  return true;
}

/** One note stays the current one; another text becomes a saved note of its day. */
function moveCurrentNote(old: Pick<NotePlace, 'note' | 'meta'>, newFolder: string): void {
  const [note, meta] = [path.join(newFolder, NOTE_FILE), path.join(newFolder, META_FILE)];
  const hasOldNote = existsSync(old.note);
  const isReplaced = hasOldNote && isBlank(note);
  const hasOtherText = !isBlank(note) && !(hasOldNote && isSame(old.note, note));
  if (hasOtherText) {
    if (!isBlank(old.note)) fileNote(old, newFolder);
    // Its link would be taken for the other text's, whose next export would go there.
    rmSync(old.meta, { force: true });
  } else if (existsSync(old.meta)) {
    if (isReplaced || !existsSync(meta)) renameSync(old.meta, meta);
    else rmSync(old.meta);
  }
  if (isReplaced) renameSync(old.note, note);
  else rmSync(old.note, { force: true });
}

function fileNote({ note, meta }: Pick<NotePlace, 'note' | 'meta'>, folder: string): void {
  const target = uniqueArchivePath(archivePathFor(folder, statSync(note).mtime), SIDECAR);
  mkdirSync(path.dirname(target), { recursive: true });
  const { linkedResource } = readMeta(meta) ?? {};
  if (linkedResource) writeFileSync(sidecarOf(target), JSON.stringify({ linkedResource }));
  renameSync(note, target);
}

/** Empties the old folder into the new one and removes it. */
export function mergeNotesFolder(oldFolder: string, newFolder: string): void {
  for (const entry of readdirSync(oldFolder, { withFileTypes: true })) {
    const [from, to] = [path.join(oldFolder, entry.name), path.join(newFolder, entry.name)];
    if (entry.isDirectory()) mergeNotesFolder(from, to);
    // A sidecar that was listed before its note has moved with it.
    else if (!entry.isFile() || !existsSync(from) || isSidecar(from)) continue;
    else if (from.endsWith('.md')) mergeArchiveNote(from, to);
    else if (!existsSync(to)) move(from, to);
    else if (isSame(from, to)) rmSync(from);
    else move(from, uniqueArchivePath(to));
  }
  rmdirSync(oldFolder);
}

/** Moves a saved note with its sidecar, or drops it when the same one is there. */
export function mergeArchiveNote(from: string, to: string): void {
  const [oldSidecar, newSidecar] = [sidecarOf(from), sidecarOf(to)];
  const hasSidecar = existsSync(oldSidecar);
  const sidecarsAgree = !hasSidecar || !existsSync(newSidecar) || isSame(oldSidecar, newSidecar);

  let target = to;
  if (existsSync(to) && isSame(from, to) && sidecarsAgree) rmSync(from);
  else {
    if (existsSync(to) || existsSync(newSidecar)) target = uniqueArchivePath(to, SIDECAR);
    move(from, target);
  }
  if (!hasSidecar) return;
  if (existsSync(sidecarOf(target))) rmSync(oldSidecar);
  else move(oldSidecar, sidecarOf(target));
}

function isSidecar(file: string): boolean {
  return file.endsWith(SIDECAR) && existsSync(file.replace(/\.json$/, '.md'));
}

function move(from: string, to: string): void {
  mkdirSync(path.dirname(to), { recursive: true });
  renameSync(from, to);
}

/** Bytes that are no text differ although they read alike. */
function isSame(one: string, other: string): boolean {
  return readFileSync(one).equals(readFileSync(other));
}

function isBlank(note: string): boolean {
  return !existsSync(note) || readFileSync(note, 'utf8').trim() === '';
}
