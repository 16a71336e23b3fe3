import type { DraftName } from '@common/shell/records';
import { ifMissing } from '@main/shared/files/missing-files';
import { RENAME_PAUSES } from '@main/shared/files/busy-files';
import { writeStateFile, writeStateFileSync } from '@main/shared/files/state-file';
import { log } from '@main/shared/logger';
import { SerialQueue } from '@main/shared/queues/serial-queue';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { app } from 'electron';
import { rmSync } from 'node:fs';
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
    const text = await ifMissing(readFile(this.#file, 'utf8'), null).catch(this.#noteFailure);
    this.#text ??= text ?? null;
    return this.#text;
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
    const options = { mode: 0o600, renamePauses: RENAME_PAUSES };
    if (text) await writeStateFile(this.#file, text, options);
    else await rm(this.#file, { force: true });
    this.#isWritten = text === this.#text;
  }

  /** For an end that waits for nothing. */
  readonly #writeAtOnce = (): void => {
    if (this.#isWritten) return;
    try {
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
