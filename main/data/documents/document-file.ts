import { createReadStream } from 'node:fs';
import { access, appendFile, chmod, rename, rm, stat, truncate, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setImmediate as otherWork } from 'node:timers/promises';

import { renameWithRetry } from '@main/shared/files/busy-files';
import { flushFile, flushFolder } from '@main/shared/files/flush';
import { openNew } from '@main/shared/files/state-file';

/** Documents hold account data, so only the user may read the files. */
const FILE_MODE = 0o600;

/** Characters read or written between two turns of the event loop: a few milliseconds of work. */
const PIECE_LENGTH = 256 * 1024;

/**
 * The file below a document database: lines that are read once, then appended to, and now and then
 * written anew. One operation at a time; the database's queue sees to that.
 */
export class DocumentFile {
  private length = 0;
  /** The file ends in the middle of a line, which the next line must not continue. */
  private endsInsideLine = false;

  constructor(readonly path: string) {
    if (path.endsWith('~')) throw new Error('The name is taken by copies in the making');
  }

  private get copyPath(): string {
    return `${this.path}~`;
  }

  /**
   * Hands over each line that isn't empty, in order, and lets other work run in between. The last one
   * isn't whole when it lacks its line feed.
   */
  async read(onLine: (line: string, isWhole: boolean) => void): Promise<void> {
    await this.ensureExists();
    let rest = '';
    // Only "\n" ends a line: texts can hold other characters that count as line ends elsewhere.
    for await (const piece of createReadStream(this.path, {
      encoding: 'utf8',
      highWaterMark: PIECE_LENGTH,
    })) {
      const lines = (rest + piece).split('\n');
      rest = lines.pop() ?? '';
      for (const line of lines) if (line !== '') onLine(line, true);
      await otherWork();
    }
    if (rest !== '') onLine(rest, false);
    this.endsInsideLine = rest !== '';
    this.length = (await stat(this.path)).size;
    await chmod(this.path, FILE_MODE).catch(() => undefined);
  }

  /** A crash between removing the former file and renaming its new copy leaves only the copy. */
  private async ensureExists(): Promise<void> {
    if (await exists(this.path)) return;
    if (await exists(this.copyPath)) await rename(this.copyPath, this.path);
    else await writeFile(this.path, '', { mode: FILE_MODE });
  }

  async append(lines: readonly string[]): Promise<void> {
    if (lines.length === 0) return;
    const text = `${this.endsInsideLine ? '\n' : ''}${lines.join('\n')}\n`;
    try {
      await appendFile(this.path, text, { mode: FILE_MODE });
    } catch (error) {
      await this.cutOffHalfWritten();
      throw error;
    }
    this.endsInsideLine = false;
    this.length += Buffer.byteLength(text);
  }

  /** A full disk takes part of a text. Left there, it would spoil the next line as well. */
  private async cutOffHalfWritten(): Promise<void> {
    try {
      const { size } = await stat(this.path);
      if (size > this.length) await truncate(this.path, this.length);
    } catch {
      // Where the last whole line ends is unknown until the file is written anew: nothing is cut.
      this.length = Infinity;
    }
    this.endsInsideLine ||= this.length === Infinity;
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
    this.endsInsideLine = false;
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

async function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  );
}
