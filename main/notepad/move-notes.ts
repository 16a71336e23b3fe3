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
} from 'node:fs';
import path from 'node:path';
import { archivePathFor, sidecarOf, uniqueArchivePath } from './archive-names';
import type { NoteMetadata } from './note-meta';
import { META_FILE, NOTE_FILE, notesFolderOf } from './places';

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
  moveCurrentNote(oldFolder, newFolder);
  const [oldMeta, newMeta] = [path.join(oldFolder, META_FILE), path.join(newFolder, META_FILE)];
  if (existsSync(oldMeta)) {
    if (existsSync(newMeta)) rmSync(oldMeta);
    else renameSync(oldMeta, newMeta);
  }
  mergeNotesFolder(oldFolder, newFolder);
}

/** One note stays the current one; another text becomes a saved note of its day. */
function moveCurrentNote(oldFolder: string, newFolder: string): void {
  const [oldNote, newNote] = [path.join(oldFolder, NOTE_FILE), path.join(newFolder, NOTE_FILE)];
  if (!existsSync(oldNote)) return;
  if (isBlank(newNote)) {
    renameSync(oldNote, newNote);
    const oldMeta = path.join(oldFolder, META_FILE);
    if (existsSync(oldMeta)) renameSync(oldMeta, path.join(newFolder, META_FILE));
  } else if (isBlank(oldNote) || isSame(oldNote, newNote)) {
    rmSync(oldNote);
  } else {
    const target = archivePathFor(newFolder, statSync(oldNote).mtime);
    move(oldNote, uniqueArchivePath(target, SIDECAR));
  }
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
