import type { DraftName } from '@common/shell/records';
import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { RENAME_PAUSES, renameBlocking, retryWhileBusy } from '@main/shared/files/busy-files';
import { ifMissing } from '@main/shared/files/missing-files';
import { writeStateFile, writeStateFileSync } from '@main/shared/files/state-file';
import { log } from '@main/shared/logger';
import { SerialQueue } from '@main/shared/queues/serial-queue';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { app } from 'electron';
import { existsSync, renameSync, rmSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import path from 'node:path';

/** Until a disk that refused is asked again. */
const RETRY_MS = 5000;

/** What a quick window's page is writing, on the disk while it writes: however the app ends, it is there. */
class KeptDraft {
  readonly #file: string;
  readonly #writes = new SerialQueue();
  /** Undefined until it is read or written. */
  #text: string | null | undefined;
  #isWritten = true;
  /** The file may hold what no window has read: another text must not take its place. */
  #isUnread = true;
  #isRefused = false;
  #retry: NodeJS.Timeout | undefined;

  constructor(fileName: string) {
    this.#file = path.join(app.getPath('userData'), fileName);
    writeAtSessionEnd(fileName, this.#writeAtOnce);
    app.on('will-quit', this.#writeAtOnce);
  }

  /** The disk refused the text, which only its window has. */
  get isUnsaved(): boolean {
    return this.#isRefused && this.#text !== null;
  }

  async read(): Promise<string | null> {
    if (this.#text !== undefined) return this.#text;
    try {
      const text = await this.#writes.run(() => this.#readFile());
      this.#text ??= text;
    } catch (error) {
      // The next window tries again.
      const data = { file: path.basename(this.#file), error: String(error) };
      log('WARN', 'KeptDrafts', 'What was being written could not be read', data);
    }
    return this.#text ?? null;
  }

  async #readFile(): Promise<string | null> {
    const reading = retryWhileBusy(() => readFile(this.#file, 'utf8'), RENAME_PAUSES);
    // Pages read it by themselves, and can't with a byte-order mark before it.
    const text = (await ifMissing(reading, null))?.trimStart() ?? null;
    const stored = text ? parseJson(text) : [];
    if (!isRecord(stored) && !Array.isArray(stored)) throw new Error('The file is damaged');
    this.#isUnread = false;
    return text;
  }

  /** Answers whether the disk has this text or a later one. */
  async keep(text: string | null): Promise<boolean> {
    if (text !== this.#text) {
      this.#text = text;
      this.#isWritten = false;
    }
    try {
      await this.#writes.run(() => this.#write());
      this.#isRefused = false;
    } catch (error) {
      this.#noteFailure(error);
      this.#isRefused = true;
      this.#writeLater();
    }
    return !this.#isRefused;
  }

  /** The window may be gone by then: what it has sent would be offered again. */
  #writeLater(): void {
    clearTimeout(this.#retry);
    this.#retry = setTimeout(() => void this.keep(this.#text ?? null), RETRY_MS);
    this.#retry.unref();
  }

  async #write(): Promise<void> {
    if (this.#isWritten) return;
    const text = this.#text;
    if (this.#isUnread) {
      if (!text) return this.#leaveUnread();
      this.#setUnreadAside(renameSync);
    }
    const options = { mode: 0o600, renamePauses: RENAME_PAUSES };
    if (text) await writeStateFile(this.#file, text, options);
    else await rm(this.#file, { force: true });
    this.#isWritten = text === this.#text;
  }

  #setUnreadAside(rename: (from: string, to: string) => void): void {
    if (existsSync(this.#file)) rename(this.#file, `${this.#file}.unreadable-${Date.now()}`);
    this.#isUnread = false;
  }

  /** There is nothing to write, so the next window may read it after all. */
  #leaveUnread(): void {
    this.#text = undefined;
    this.#isWritten = true;
  }

  /** For an end that waits for nothing. */
  readonly #writeAtOnce = (): void => {
    if (this.#isWritten) return;
    try {
      if (this.#isUnread) {
        if (!this.#text) return;
        this.#setUnreadAside(renameBlocking);
      }
      if (this.#text) writeStateFileSync(this.#file, this.#text, { mode: 0o600, isLast: true });
      else rmSync(this.#file, { force: true });
    } catch (error) {
      this.#noteFailure(error);
    }
  };

  readonly #noteFailure = (error: unknown): void => {
    const data = { file: path.basename(this.#file), error: String(error) };
    log('ERROR', 'KeptDrafts', 'What is being written could not be kept', data);
  };
}

export const keptDrafts: Readonly<Record<DraftName, KeptDraft>> = {
  quickAddTask: new KeptDraft('quick-add-task.json'),
  quickLogTime: new KeptDraft('quick-log-time.json'),
  logTime: new KeptDraft('log-time.json'),
  sendFeedback: new KeptDraft('send-feedback.json'),
  sentTimeLogs: new KeptDraft('sent-time-logs.json'),
};
