import { ifMissing } from '@main/shared/files/missing-files';
import { writeStateFile, writeStateFileSync } from '@main/shared/files/state-file';
import { log } from '@main/shared/logger';
import { createLatestOnlyQueue } from '@main/shared/queues/latest-only-queue';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { app } from 'electron';
import { rmSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import path from 'node:path';

/** What Quick Add Task's page is writing, on the disk while it writes: however the app ends, it is there. */
class KeptTask {
  readonly #file = path.join(app.getPath('userData'), 'quick-add-task.json');
  readonly #writes = createLatestOnlyQueue({ onError: noteFailure });
  /** Undefined until it is read or written. */
  #text: string | null | undefined;
  #isWritten = true;

  async read(): Promise<string | null> {
    if (this.#text !== undefined) return this.#text;
    const text = await ifMissing(readFile(this.#file, 'utf8'), null).catch(noteFailure);
    this.#text ??= text ?? null;
    return this.#text;
  }

  keep(text: string | null): void {
    if (text === this.#text) return;
    this.#text = text;
    this.#isWritten = false;
    void this.#writes.run(async (isStale) => {
      if (text === null) await rm(this.#file, { force: true });
      else await writeStateFile(this.#file, text, { mode: 0o600 });
      if (!isStale()) this.#isWritten = true;
    });
  }

  /** For an end that waits for nothing. */
  writeAtOnce = (): void => {
    if (this.#isWritten) return;
    if (this.#text) writeStateFileSync(this.#file, this.#text, { mode: 0o600 });
    else rmSync(this.#file, { force: true });
  };
}

function noteFailure(error: unknown): void {
  log('ERROR', 'QuickAddTask', 'The task in progress could not be kept', { error: String(error) });
}

export const keptTask = new KeptTask();

writeAtSessionEnd('task in progress', keptTask.writeAtOnce);
app.on('will-quit', keptTask.writeAtOnce);
