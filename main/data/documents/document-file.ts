import { access, appendFile, chmod, open, rename, rm, truncate, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setImmediate as otherWork } from 'node:timers/promises';

import { RENAME_PAUSES, renameWithRetry, retryWhileBusy } from '@main/shared/files/busy-files';
import { flushFile, flushFolder } from '@main/shared/files/flush';
import { ifMissing } from '@main/shared/files/missing-files';
import { openNew } from '@main/shared/files/state-file';

/** Documents hold account data, so only the user may read the files. */
const FILE_MODE = 0o600;

/** Characters read or written between two turns of the event loop: a few milliseconds of work. */
const PIECE_LENGTH = 256 * 1024;

const LINE_FEED = 10;

/**
 * The file below a document database: lines that are read once, then appended to, and now and then
 * written anew. One operation at a time; the database's queue sees to that.
 */
export class DocumentFile {
  /** Bytes up to the end of the last line that counts. */
  private length = 0;
  /** What a crash or a full disk left behind that length, which the next line must not continue. */
  private remains: 'nothing' | 'half a line' | 'a missing line feed' = 'nothing';

  constructor(readonly path: string) {
    if (path.endsWith('~')) throw new Error('The name is taken by copies in the making');
  }

  private get copyPath(): string {
    return `${this.path}~`;
  }

  /**
   * Hands over each line that isn't empty, in order, and lets other work run in between. `onLine`
   * answers whether it could read the line. The last one isn't whole when it lacks its line feed.
   */
  async read(onLine: (line: string, isWhole: boolean) => boolean): Promise<void> {
    await this.ensureExists();
    for await (const piece of this.pieces()) {
      const isWhole = this.endsWithLine;
      let isReadable = true;
      // Only "\n" ends a line: texts can hold other characters that count as line ends elsewhere.
      for (const line of piece.toString('utf8').split('\n')) {
        if (line !== '') isReadable = onLine(line, isWhole);
      }
      if (!isWhole && isReadable) {
        this.remains = 'a missing line feed';
        this.length += piece.length;
      }
      await otherWork();
    }
    await chmod(this.path, FILE_MODE).catch(() => undefined);
  }

  /** Whether everything that was read so far ends as it should. */
  get endsWithLine(): boolean {
    return this.remains === 'nothing';
  }

  /**
   * The file's content, a few whole lines at a time and at last what follows the last line feed. A
   * piece is gone with the next: fresh memory for a large file costs more than reading it.
   */
  async *pieces(): AsyncGenerator<Buffer> {
    this.length = 0;
    this.remains = 'nothing';
    const file = await retryWhileBusy(() => open(this.path), RENAME_PAUSES);
    try {
      let buffer = Buffer.allocUnsafeSlow(PIECE_LENGTH);
      let filled = 0;
      for (;;) {
        const { bytesRead } = await file.read(buffer, filled, buffer.length - filled);
        if (bytesRead === 0) break;
        filled += bytesRead;
        const end = buffer.subarray(0, filled).lastIndexOf(LINE_FEED) + 1;
        if (end > 0) {
          this.length += end;
          yield buffer.subarray(0, end);
          buffer.copyWithin(0, end, filled);
          filled -= end;
        } else if (filled === buffer.length) {
          buffer = Buffer.concat([buffer], 2 * buffer.length);
        }
      }
      if (filled === 0) return;
      this.remains = 'half a line';
      yield buffer.subarray(0, filled);
    } finally {
      await file.close();
    }
  }

  /** A crash between removing the former file and renaming its new copy leaves only the copy. */
  private async ensureExists(): Promise<void> {
    if (await exists(this.path)) return;
    if (await exists(this.copyPath)) await rename(this.copyPath, this.path);
    else await writeFile(this.path, '', { mode: FILE_MODE, flag: 'a' });
  }

  async append(lines: readonly string[]): Promise<void> {
    if (lines.length === 0) return;
    if (this.remains === 'half a line') await this.cutOffHalfLine();
    const text = `${this.remains === 'a missing line feed' ? '\n' : ''}${lines.join('\n')}\n`;
    try {
      await appendFile(this.path, text, { mode: FILE_MODE });
    } catch (error) {
      // A full disk takes part of a text.
      this.remains = 'half a line';
      await this.cutOffHalfLine().catch(() => undefined);
      throw error;
    }
    this.remains = 'nothing';
    this.length += Buffer.byteLength(text);
  }

  /**
   * Nobody was told of the change in it. Left there, it would be one more line that can't be read,
   * and a small file with one of those is taken for damaged.
   */
  private async cutOffHalfLine(): Promise<void> {
    await truncate(this.path, this.length);
    this.remains = 'nothing';
  }

  /**
   * Replaces the file's lines. At every moment either the former file or the complete new one is on
   * the disk under its name, which is what the flushes around the rename are for.
   */
  async rewrite(lines: Iterable<string>): Promise<void> {
    await flushFolder(dirname(this.path));
    if (await exists(this.path)) await flushFile(this.path);
    try {
      const length = await this.writeCopy(lines);
      await renameWithRetry(this.copyPath, this.path);
      this.length = length;
    } catch (error) {
      // On a full disk, half a copy would take the room that the next changes need.
      await rm(this.copyPath, { force: true }).catch(() => undefined);
      throw error;
    }
    this.remains = 'nothing';
    await flushFolder(dirname(this.path));
  }

  private async writeCopy(lines: Iterable<string>): Promise<number> {
    const copy = await openNew(this.copyPath, FILE_MODE);
    try {
      let piece = '';
      for (const line of lines) {
        piece += `${line}\n`;
        if (piece.length < PIECE_LENGTH) continue;
        await copy.writeFile(piece);
        piece = '';
      }
      await copy.writeFile(piece);
      await copy.sync();
      return (await copy.stat()).size;
    } finally {
      await copy.close();
    }
  }
}

/** Rejects when the disk doesn't say: what is there must not be replaced by an empty file. */
async function exists(path: string): Promise<boolean> {
  const isThere = access(path).then(() => true);
  return ifMissing(isThere, false);
}
