import type { DocumentEditorEntry, PendingUnlock } from '@common/document-editor/records';
import { isRecord } from '@common/values/is-record';
import { errorCode, renameWithRetry, retryWhileBusy } from '@main/shared/files/busy-files';
import { ifMissing } from '@main/shared/files/missing-files';
import { writeStateFile } from '@main/shared/files/state-file';
import { SerialQueue } from '@main/shared/queues/serial-queue';
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';

import { failureCode } from '../failures';
import type { EditorTools } from '../tools';
import { SpareRoom } from './spare-room';
import { readEntry, readPendingUnlock } from './stored-records';

interface StoredState {
  entries: DocumentEditorEntry[];
  /** Done, but still open in their apps. */
  leftOpen: DocumentEditorEntry[];
  pendingUnlocks: PendingUnlock[];
}

const NOTHING: StoredState = { entries: [], leftOpen: [], pendingUnlocks: [] };
const VERSION = 1;
const WRITE_DELAY_MS = 300;
const BUSY_PAUSES = [200, 400, 600, 800];

/** The list of files being edited, as it outlives the app. */
export class StateFile {
  private readonly writes = new SerialQueue();
  private timer: NodeJS.Timeout | undefined;
  /** The file holds a list that could be neither read nor moved. It must not be replaced. */
  private holdsUnreadList = false;
  private readonly spareRoom: SpareRoom;

  constructor(
    private readonly path: string,
    private readonly current: () => StoredState,
    private readonly log: EditorTools['log'],
  ) {
    this.spareRoom = new SpareRoom(path);
  }

  async read(): Promise<StoredState> {
    try {
      const reading = retryWhileBusy(() => readFile(this.path, 'utf8'), BUSY_PAUSES);
      const text = await ifMissing(reading, null);
      return text === null ? NOTHING : parse(text);
    } catch (error) {
      await this.setAside().catch(() => (this.holdsUnreadList = true));
      const message = 'Document Editor list could not be read; kept aside and starting empty';
      this.log('WARN', message, { error: failureCode(error) });
      return NOTHING;
    }
  }

  /** Changes that follow each other closely are written once. */
  writeSoon(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.writeNow().catch(() => undefined), WRITE_DELAY_MS);
  }

  /** Completes when the list of this moment is on the disk; rejects when it can't be written. */
  writeNow(): Promise<void> {
    clearTimeout(this.timer);
    return this.writes.run(async () => {
      try {
        await this.write();
      } catch (error) {
        const data = { error: failureCode(error) };
        this.log('WARN', 'Document Editor list could not be saved', data);
        throw error;
      }
    });
  }

  private async write(): Promise<void> {
    if (this.holdsUnreadList) {
      await this.setAside();
      this.holdsUnreadList = false;
    }
    const { entries, leftOpen, pendingUnlocks } = this.current();
    const stored = {
      version: VERSION,
      entries: entries.map(storedEntry),
      leftOpen: leftOpen.map(storedEntry),
      pendingUnlocks,
    };
    const text = JSON.stringify(stored, null, 2);
    try {
      await writeStateFile(this.path, text, {
        mode: 0o600,
        temporaryPath: `${this.path}.${process.pid}-${randomUUID()}.tmp`,
        renamePauses: BUSY_PAUSES,
      });
    } catch (error) {
      // The list tells which saves a full disk may have cut short.
      if (errorCode(error) !== 'ENOSPC' || !(await this.spareRoom.use(text))) throw error;
    }
    await this.spareRoom.keep(Buffer.byteLength(text));
  }

  private async setAside(): Promise<void> {
    const aside = `${this.path}.unreadable-${Date.now()}`;
    await ifMissing(renameWithRetry(this.path, aside, BUSY_PAUSES), undefined);
  }
}

const storedEntry = ({ seenSignature: _, ...entry }: DocumentEditorEntry) => entry;

function parse(text: string): StoredState {
  const stored: unknown = JSON.parse(text);
  const { entries, leftOpen, pendingUnlocks } = isRecord(stored) ? stored : {};
  return {
    entries: recordsIn(entries).flatMap(readEntry),
    leftOpen: recordsIn(leftOpen).flatMap(readEntry),
    pendingUnlocks: recordsIn(pendingUnlocks).flatMap(readPendingUnlock),
  };
}

const recordsIn = (list: unknown): Record<string, unknown>[] =>
  Array.isArray(list) ? list.filter(isRecord) : [];
