import { currentAccountId } from '@main/shared/account-ids';
import path from 'node:path';

export const NOTE_FILE = 'notepad.md';
export const META_FILE = 'meta.json';

/** Where an account keeps its note. Without an account there is a note, but no folder for others. */
export interface NotePlace {
  /** The account's id as it is now; empty without an account. */
  account: string;
  folder: string | null;
  note: string;
  meta: string;
}

/** The folder of exactly this id, whatever it was replaced by. */
export function notesFolderOf(userFolder: string, accountId: string): string {
  const parts = accountId
    .replaceAll('\0', '')
    .split(/[/\\]+/)
    .filter((part) => part !== '' && part !== '.' && part !== '..');
  return path.join(userFolder, 'notepad', ...parts);
}

export function notePlaceOf(userFolder: string, accountName?: string | null): NotePlace {
  if (!accountName) {
    return {
      account: '',
      folder: null,
      note: path.join(userFolder, 'quick-notepad.md'),
      meta: path.join(userFolder, 'quick-notepad-meta.json'),
    };
  }
  const account = currentAccountId(accountName);
  const folder = notesFolderOf(userFolder, account);
  return {
    account,
    folder,
    note: path.join(folder, NOTE_FILE),
    meta: path.join(folder, META_FILE),
  };
}
