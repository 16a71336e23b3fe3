import { readFileSync } from 'node:fs';
import { copyFile, mkdir, readdir, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

import { isRecord } from '@common/values/is-record';
import { errorCode } from '@main/shared/files/busy-files';
import { ifMissing } from '@main/shared/files/missing-files';
import { writeStateFile } from '@main/shared/files/state-file';
import { SerialQueue } from '@main/shared/queues/serial-queue';

interface HeldDocumentOptions<Content> {
  /** Makes the content of what the file holds, of nothing when there is none. */
  read: (stored: Record<string, unknown>) => Content;
  onUnreadable: (error: unknown) => void;
}

/**
 * A JSON file that is read at its first use, held in memory and written whole. One that holds
 * something else is kept beside it before the first write takes its place.
 */
export class HeldDocument<Content extends object> {
  private held: Content | null = null;
  private isDamaged = false;
  private readonly writes = new SerialQueue();

  constructor(
    private readonly path: string,
    private readonly options: HeldDocumentOptions<Content>,
  ) {}

  /** Throws when the disk doesn't give the file's text; the next use then tries again. */
  get content(): Content {
    this.held ??= this.options.read(this.parse(this.readText()));
    return this.held;
  }

  set content(content: Content) {
    this.held = content;
  }

  /** Writes the content as it is now, after the writes before it. */
  write(): Promise<void> {
    const text = JSON.stringify({ version: 1, ...this.content });
    return this.writes.run(async () => {
      await mkdir(dirname(this.path), { recursive: true });
      if (this.isDamaged) {
        await ifMissing(copyFile(this.path, `${this.path}${COPY_MARK}${Date.now()}`), undefined);
        this.isDamaged = false;
      }
      await writeStateFile(this.path, text, { mode: 0o600 });
    });
  }

  /** Removes the copies of damaged files, for what must not be kept anywhere. */
  removeCopies(): Promise<void> {
    return this.writes.run(async () => {
      const folder = dirname(this.path);
      const beginning = `${basename(this.path)}${COPY_MARK}`;
      for (const name of await ifMissing(readdir(folder), [])) {
        if (name.startsWith(beginning)) await rm(join(folder, name), { force: true });
      }
    });
  }

  /** Answers once every write begun so far has ended. */
  idle(): Promise<void> {
    return this.writes.idle();
  }

  private readText(): string | null {
    try {
      return readFileSync(this.path, 'utf8');
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return null;
      this.options.onUnreadable(error);
      throw error;
    }
  }

  private parse(text: string | null): Record<string, unknown> {
    if (text === null) return {};
    try {
      const stored: unknown = JSON.parse(text);
      if (isRecord(stored)) return stored;
      throw new Error('The file holds no record');
    } catch (error) {
      this.isDamaged = true;
      this.options.onUnreadable(error);
      return {};
    }
  }
}

const COPY_MARK = '.corrupt-';
