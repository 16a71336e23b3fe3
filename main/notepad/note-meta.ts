import type { CursorPosition, NotepadLinkedResource } from '@common/notepad/records';
import { isRecord } from '@common/values/is-record';
import { log } from '@main/shared/logger';
import { KeyedQueues } from '@main/shared/queues/keyed-queues';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import type { NotePlace } from './places';

const WRITE_DELAY_MS = 2000;

/** Other fields in the file are kept as they are. */
export interface NotepadMeta {
  scrollTop?: number;
  cursorPosition?: CursorPosition;
  linkedResource?: NotepadLinkedResource | null;
}

interface Entry {
  place: NotePlace;
  meta: NotepadMeta;
  isDirty: boolean;
  timer?: NodeJS.Timeout;
}

/** What belongs to each account's note beside its text, written a while after the last change. */
export class NoteMetadata {
  readonly #entries = new Map<string, Entry>();
  readonly #writes = new KeyedQueues();

  get(place: NotePlace): NotepadMeta {
    const cached = this.#entries.get(place.account);
    if (cached) return cached.meta;
    const meta = readMeta(place.meta);
    if (!meta) return {};
    this.#entries.set(place.account, { place, meta, isDirty: false });
    return meta;
  }

  set(place: NotePlace, change: NotepadMeta): void {
    const meta = { ...this.get(place), ...change };
    clearTimeout(this.#entries.get(place.account)?.timer);
    const entry: Entry = { place, meta, isDirty: true };
    entry.timer = setTimeout(() => void this.#flush(entry), WRITE_DELAY_MS);
    this.#entries.set(place.account, entry);
  }

  /** For another note in the place: nothing of the former one's may be written any more. */
  async clear(place: NotePlace): Promise<void> {
    this.drop(place.account);
    this.#entries.set(place.account, { place, meta: {}, isDirty: false });
    await this.#writes.run(place.meta, () => writeFile(place.meta, '{}'));
  }

  /** Forgets what was known and what waited; the file decides from here on. */
  drop(account: string): void {
    clearTimeout(this.#entries.get(account)?.timer);
    this.#entries.delete(account);
  }

  /** For the end of the app, when nothing waits any more. */
  writeAllAtOnce(): void {
    for (const entry of this.#dirtyEntries()) writeAtOnce(entry);
  }

  /** Writes an account's pending changes at once, into a folder that may not be there yet. */
  settle(account: string): void {
    const entry = this.#entries.get(account);
    if (entry?.isDirty) {
      if (entry.place.folder) mkdirSync(entry.place.folder, { recursive: true });
      writeFileSync(entry.place.meta, JSON.stringify(entry.meta));
    }
    this.drop(account);
  }

  async flush(account: string): Promise<void> {
    const entry = this.#entries.get(account);
    if (entry) await this.#flush(entry);
  }

  async flushAll(): Promise<void> {
    await Promise.all(this.#dirtyEntries().map((entry) => this.#flush(entry)));
  }

  #dirtyEntries(): Entry[] {
    return [...this.#entries.values()].filter(({ isDirty }) => isDirty);
  }

  async #flush(entry: Entry): Promise<void> {
    clearTimeout(entry.timer);
    if (!entry.isDirty) return;
    const { account, folder, meta: file } = entry.place;
    const failed = (message: string, error: unknown): void =>
      log('ERROR', 'Notepad', message, { accountName: account, error: String(error) });
    try {
      if (folder) await mkdir(folder, { recursive: true });
    } catch (error) {
      failed('Error creating notepad directory', error);
    }
    try {
      await this.#writes.run(file, async () => {
        // The note may have been replaced or moved since.
        const latest = this.#entries.get(account);
        if (latest) await writeFile(file, JSON.stringify(latest.meta));
      });
      entry.isDirty = false;
    } catch (error) {
      failed('Error flushing notepad metadata', error);
    }
  }
}

/** Null when there is no readable record. */
export function readMeta(file: string): NotepadMeta | null {
  try {
    const meta: unknown = JSON.parse(readFileSync(file, 'utf8'));
    return isRecord(meta) ? meta : null;
  } catch {
    return null;
  }
}

function writeAtOnce(entry: Entry): void {
  clearTimeout(entry.timer);
  try {
    writeFileSync(entry.place.meta, JSON.stringify(entry.meta));
    entry.isDirty = false;
  } catch {
    // The position of a cursor holds up no quit.
  }
}
