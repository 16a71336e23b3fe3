import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import type { LogLevel } from '@common/logging/records';
import type {
  ArchivedNote,
  NoteArchiveList,
  NoteArchiveResult,
  NoteLoadResult,
  NotepadExport,
  NotepadLinkedResource,
} from '@common/notepad/records';
import type { Outcome } from '@common/shell/records';
import { ifMissing } from '@main/shared/files/missing-files';
import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import {
  deleteArchive,
  listArchives,
  readArchive,
  saveCopy,
  setAsideUnreadableNote,
} from './archives';
import { markExport, readMarkedExport } from './export-mark';
import { adoptNote, moveNotes } from './move-notes';
import { noteWritesDone, readNoteForEditing, writeNoteAtomically } from './note-files';
import { NoteMetadata, type NotepadMeta } from './note-meta';
import { notePlaceOf, type NotePlace } from './places';
import { formerIdsOf, noteRemovedAccount } from './removed-accounts';
import { readUnseenNote } from './seen-notes';

type AccountName = string | null | undefined;

interface NotepadOptions {
  /** Notes lie below it. */
  userFolder: string;
  log: (level: LogLevel, message: string, data: Record<string, unknown>) => void;
}

const NOT_LOADED = 'note-not-loaded';

/** The notes of all accounts on this computer: one current note each, and the saved ones by day. */
export class Notepad {
  readonly #metadata = new NoteMetadata();
  /** Notes that couldn't be read: nothing may replace what they hold. */
  readonly #unread = new Set<string>();

  /** Notes whose last text the disk refused, or that wait for images; a text on its way isn't lost. */
  readonly #unsaved = new Set<string>();

  constructor(private readonly options: NotepadOptions) {}

  /** While their window is open, what is missing is still there. */
  get hasUnsavedNotes(): boolean {
    return this.#unsaved.size > 0;
  }

  /** With the stored account, also what its person wrote before that account was removed once. */
  async load(accountName: AccountName, stored?: AccountRecord | null): Promise<NoteLoadResult> {
    const { note, account } = this.#placeOf(accountName);
    if (account) await this.#adoptNote(account);
    if (stored) await this.#bringBackNotes(stored);
    const result = await readNoteForEditing(note);
    if ('error' in result) {
      this.#unread.add(note);
      this.options.log('ERROR', 'Error loading notepad content', { accountName, ...result });
      return result;
    }
    this.#unread.delete(note);
    // What the page still has, it saves again; what went with its window is no longer to be had.
    this.#unsaved.delete(note);
    const isNew = 'isNew' in result;
    const message = isNew ? 'No note yet; starting a new one' : 'Notepad content loaded';
    this.options.log('INFO', message, { accountName });
    return isNew ? { content: '', isNew } : result;
  }

  async save(
    accountName: AccountName,
    text: string,
    { lacksImages = false } = {},
  ): Promise<Outcome> {
    const { note, folder, account } = this.#placeOf(accountName);
    // With a zero byte, from a note that was set aside or a paste, it couldn't be read any more.
    const content = text.replaceAll('\0', '\uFFFD');
    if (this.#unread.has(note)) {
      const message = 'Save refused: this note has not been read successfully yet';
      this.options.log('WARN', message, { accountName });
      return { success: false, error: NOT_LOADED };
    }
    const outcome = await this.#attempt<Outcome>('Error saving notepad content', {}, async () => {
      await writeNoteAtomically(note, content, async () => {
        if (!folder) return;
        await mkdir(folder, { recursive: true });
        await this.#keepUnseenText({ note, folder, accountName }, content);
      });
      this.options.log('INFO', 'Notepad content saved', { accountName });
      return { success: true };
    });
    if (outcome.success && !lacksImages) this.#unsaved.delete(note);
    else this.#unsaved.add(note);
    // After a kill, the person goes on where this text ended.
    void this.#metadata.flush(account);
    return outcome;
  }

  setAside(accountName: AccountName): Promise<Outcome<{ archivePath: string }>> {
    const { note, folder } = this.#placeOf(accountName);
    return this.#attempt('Could not set the unreadable note aside', { accountName }, async () => {
      const archivePath = await setAsideUnreadableNote(note, folder);
      this.#unread.delete(note);
      const data = { accountName, archivePath };
      this.options.log('WARN', 'Unreadable note moved to Saved notes', data);
      return { success: true, archivePath };
    });
  }

  /** Files the note with the saved ones and leaves an empty one. */
  async archive(accountName: AccountName): Promise<NoteArchiveResult> {
    const place = this.#placeOf(accountName);
    if (this.#unread.has(place.note)) return { success: false, error: NOT_LOADED };
    return this.#attempt<NoteArchiveResult>(
      'Error archiving notepad',
      { accountName },
      async () => {
        const bytes = await ifMissing(readFile(place.note), null);
        if (!bytes || bytes.toString('utf8').trim() === '') {
          return { success: true, message: 'No content to archive' };
        }
        if (!place.folder) throw new Error('No account folder');
        const meta = this.#metadata.get(place);
        const archivePath = await saveCopy(place.folder, bytes, meta);
        try {
          // First, or after a kill in between the next note would be exported over this one.
          await this.#metadata.clear(place);
          await writeNoteAtomically(place.note, '');
        } catch (error) {
          this.#metadata.set(place, meta);
          throw error;
        }
        this.options.log('INFO', 'Notepad archived successfully', { accountName });
        return { success: true, archivePath };
      },
    );
  }

  listArchives(accountName: AccountName): Promise<NoteArchiveList> {
    const { folder } = this.#placeOf(accountName);
    const work = async (): Promise<NoteArchiveList> => {
      if (!folder) throw new Error('No account folder');
      return { success: true, archives: await listArchives(folder) };
    };
    return this.#attempt('Error listing notepad archives', { accountName }, work).then((answer) =>
      answer.success ? answer : { ...answer, archives: [] },
    );
  }

  loadArchive(accountName: AccountName, archivePath: string): Promise<ArchivedNote> {
    const { folder } = this.#placeOf(accountName);
    const data = { accountName, archivePath };
    return this.#attempt('Error loading notepad archive', data, () =>
      readArchive(folder, archivePath),
    );
  }

  deleteArchive(accountName: AccountName, archivePath: string): Promise<Outcome> {
    const { folder } = this.#placeOf(accountName);
    const data = { accountName, archivePath };
    return this.#attempt('Error deleting notepad archive', data, async () => {
      await deleteArchive(folder, archivePath);
      return { success: true };
    });
  }

  meta(accountName: AccountName): NotepadMeta {
    return this.#metadata.get(this.#placeOf(accountName));
  }

  setMeta(accountName: AccountName, change: NotepadMeta): { success: boolean } {
    this.#metadata.set(this.#placeOf(accountName), change);
    return { success: true };
  }

  /** On the disk at once: with another note's link, an export would replace that note on the service. */
  async keepLink(
    accountName: AccountName,
    linkedResource: NotepadLinkedResource | null,
  ): Promise<{ success: boolean }> {
    const place = this.#placeOf(accountName);
    this.#metadata.set(place, { linkedResource });
    await this.#metadata.flush(place.account);
    return { success: true };
  }

  markExport(accountName: AccountName, underWay: NotepadExport | null): Promise<Outcome> {
    const { folder } = this.#placeOf(accountName);
    return this.#attempt('Error marking an export', { accountName }, async () => {
      // Where it went has to be on the disk before the mark goes.
      if (!underWay) await this.#metadata.flushAll();
      if (folder) await markExport(folder, underWay);
      return { success: true };
    });
  }

  async markedExport(accountName: AccountName): Promise<NotepadExport | null> {
    const { folder } = this.#placeOf(accountName);
    return folder ? readMarkedExport(folder) : null;
  }

  /** Once the texts on their way have arrived; fails when something couldn't be moved. */
  async moveAccountNotes(from: string, to: string): Promise<void> {
    await noteWritesDone();
    moveNotes(this.options.userFolder, from, to, this.#metadata);
  }

  /** For an account that is about to be removed. Its notes stay, for when its person is back. */
  keepRemovedNotes(account: AccountRecord): void {
    try {
      noteRemovedAccount(this.options.userFolder, account);
    } catch (error) {
      const data = { account: account.uuid, error: messageOf(error) };
      this.options.log('ERROR', 'The notes of a removed account will not come back', data);
    }
  }

  /** Completes when nothing waits to be written. Never fails. */
  async flushAllNotepadMeta(): Promise<void> {
    await Promise.all([this.#metadata.flushAll(), noteWritesDone()]);
  }

  writeMetaAtOnce(): void {
    this.#metadata.writeAllAtOnce();
  }

  /** A note that was written before anybody signed in could be reached by nobody afterwards. */
  async #adoptNote(account: string): Promise<void> {
    const { userFolder, log } = this.options;
    if (!existsSync(notePlaceOf(userFolder).note)) return;
    await noteWritesDone();
    try {
      if (!adoptNote(userFolder, account, this.#metadata)) return;
      log('INFO', 'The note from before the sign-in went to the account', { account });
    } catch (error) {
      const data = { account, error: messageOf(error) };
      log('ERROR', 'The note from before the sign-in could not be moved', data);
    }
  }

  /** At each load: a window that still showed the removed account may have saved there since. */
  async #bringBackNotes(account: AccountRecord): Promise<void> {
    const { userFolder, log } = this.options;
    try {
      for (const id of formerIdsOf(userFolder, account)) {
        await this.moveAccountNotes(id, account.uuid);
      }
    } catch (error) {
      const data = { account: account.uuid, error: messageOf(error) };
      log('ERROR', 'The notes from before the account was removed could not be moved', data);
    }
  }

  /** What another program wrote while the note was open goes to the saved notes, not away. */
  async #keepUnseenText(
    { note, folder, accountName }: { note: string; folder: string; accountName: AccountName },
    content: string,
  ): Promise<void> {
    const bytes = await readUnseenNote(note);
    const text = bytes?.toString('utf8') ?? '';
    if (!bytes || text.trim() === '' || text === content) return;
    const archivePath = await saveCopy(folder, bytes, {});
    const data = { accountName, archivePath };
    this.options.log('WARN', 'The note was changed elsewhere; that text is in Saved notes', data);
  }

  #placeOf(accountName: AccountName): NotePlace {
    return notePlaceOf(this.options.userFolder, accountName);
  }

  async #attempt<Result extends { success: boolean }>(
    failure: string,
    data: Record<string, unknown>,
    work: () => Promise<Result>,
  ): Promise<Result | { success: false; error: string }> {
    try {
      return await work();
    } catch (error) {
      const text = messageOf(error);
      this.options.log('ERROR', failure, { ...data, error: text });
      return { success: false, error: text };
    }
  }
}
