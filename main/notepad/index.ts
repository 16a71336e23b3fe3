import type { AccountRecord } from '@common/accounts/records';
import { log } from '@main/shared/logger';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { app } from 'electron';
import { Notepad } from './notepad';

/** The one owner of the notes' files. */
export const notepad = new Notepad({
  userFolder: app.getPath('userData'),
  log: (level, message, data) => log(level, 'Notepad', message, data),
});

export const moveAccountNotes = (from: string, to: string): Promise<void> =>
  notepad.moveAccountNotes(from, to);

export const keepRemovedNotes = (account: AccountRecord): void => notepad.keepRemovedNotes(account);

export const flushAllNotepadMeta = (): Promise<void> => notepad.flushAllNotepadMeta();

/** Where the cursor stood is kept however the app ends. */
export function keepNotesAtEnd(): void {
  const write = (): void => notepad.writeMetaAtOnce();
  app.on('before-quit', write);
  writeAtSessionEnd('notepad', write);
}
