import { constants } from 'node:fs';
import { copyFile, readdir, readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';

import { flushFile, flushFolder } from '@main/shared/files/flush';
import { ifMissing } from '@main/shared/files/missing-files';

import { readLine } from '../documents/line-format';

const DAY_FILE = /^(\d{4}-\d{2}-\d{2}|undated)\.db~?$/;

/** The files of the days by their keys, with the copies that were kept of damaged ones. */
export class DayFolder {
  constructor(readonly path: string) {}

  fileOf(key: string): string {
    return join(this.path, `${key}.db`);
  }

  /** In order. A day counts also when a crash left only the copy that was to replace its file. */
  async keys(): Promise<string[]> {
    const keys = (await this.names()).map((name) => DAY_FILE.exec(name)?.[1] ?? []);
    return [...new Set(keys.flat())].sort();
  }

  /** The ids that a day holds, read without loading it. */
  async idsOf(key: string): Promise<Set<string>> {
    const ids = new Set<string>();
    const content = await ifMissing(readFile(this.fileOf(key), 'utf8'), '');
    for (const text of content.split('\n')) {
      const line = readLine(text);
      if (line?.kind === 'document') ids.add(line.document._id);
      else if (line?.kind === 'deletion') ids.delete(line.id);
    }
    return ids;
  }

  async delete(key: string): Promise<void> {
    await rm(this.fileOf(key), { force: true });
    await rm(`${this.fileOf(key)}~`, { force: true });
  }

  /** Makes the days last through a power cut, their names included. */
  async flush(keys: readonly string[]): Promise<void> {
    for (const key of keys) await ifMissing(flushFile(this.fileOf(key)), undefined);
    await flushFolder(this.path);
    await flushFolder(dirname(this.path));
  }

  /** Copies a damaged day aside, once for the same damage. */
  async keepDamaged(key: string): Promise<{ copy: string; isNew: boolean }> {
    const bytes = await readFile(this.fileOf(key));
    for (const name of await this.damagedCopies(key)) {
      const copy = join(this.path, name);
      if (bytes.equals(await readFile(copy))) return { copy, isNew: false };
    }
    const copy = `${this.fileOf(key)}.corrupt-${Date.now()}`;
    await copyFile(this.fileOf(key), copy, constants.COPYFILE_EXCL);
    return { copy, isNew: true };
  }

  /** Those of one day, or of all. */
  async deleteDamagedCopies(key = ''): Promise<void> {
    for (const name of await this.damagedCopies(key)) {
      await rm(join(this.path, name), { force: true });
    }
  }

  private async damagedCopies(key: string): Promise<string[]> {
    return (await this.names()).filter((name) => name.includes(`${key}.db.corrupt-`));
  }

  private names(): Promise<string[]> {
    return ifMissing(readdir(this.path), []);
  }
}
