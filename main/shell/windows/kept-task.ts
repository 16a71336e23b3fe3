import { ifMissing } from '@main/shared/files/missing-files';
import { writeStateFile, writeStateFileSync } from '@main/shared/files/state-file';
import { log } from '@main/shared/logger';
import { SerialQueue } from '@main/shared/queues/serial-queue';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { app } from 'electron';
import { rmSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import path from 'node:path';

/** What Quick Add Task's page is writing, on the disk while it writes: however the app ends, it is there. */
class KeptTask {
  readonly #file = path.join(app.getPath('userData'), 'quick-add-task.json');
  readonly #writes = new SerialQueue();
  /** Undefined until it is read or written. */
  #text: string | null | undefined;
  #isWritten = true;

  async read(): Promise<string | null> {
    if (this.#text !== undefined) return this.#text;
    const text = await ifMissing(readFile(this.#file, 'utf8'), null).catch(noteFailure);
    this.#text ??= text ?? null;
    return this.#text;
  }

  /** Answers once the disk has this text or a later one, or refuses it. */
  async keep(text: string | null): Promise<void> {
    if (text !== this.#text) {
      this.#text = text;
      this.#isWritten = false;
    }
    await this.#writes.run(() => this.#write()).catch(noteFailure);
  }

  async #write(): Promise<void> {
    if (this.#isWritten) return;
    const text = this.#text;
    if (text) await writeStateFile(this.#file, text, { mode: 0o600 });
    else await rm(this.#file, { force: true });
    this.#isWritten = text === this.#text;
  }

  /** For an end that waits for nothing. */
  writeAtOnce = (): void => {
    if (this.#isWritten) return;
    try {
      if (this.#text) writeStateFileSync(this.#file, this.#text, { mode: 0o600 });
      else rmSync(this.#file, { force: true });
    } catch (error) {
      noteFailure(error);
    }
  };
}

function noteFailure(error: unknown): void {
  log('ERROR', 'QuickAddTask', 'The task in progress could not be kept', { error: String(error) });
}

export const keptTask = new KeptTask();

writeAtSessionEnd('task in progress', keptTask.writeAtOnce);
app.on('will-quit', keptTask.writeAtOnce);
