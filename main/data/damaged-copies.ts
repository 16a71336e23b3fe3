import { chmod, copyFile, link, readdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

import { flushFile } from '@main/shared/files/flush';

import type { Damage } from './documents/file-damage';
import type { StoreLog } from './raw-events/raw-event-store';

const KEPT_MS = 30 * 24 * 60 * 60 * 1000;

/**
 * The database's file as it was when lines of it could not be read. It lies beside the database, for
 * whoever can mend it.
 */
export class DamagedCopies {
  constructor(
    private readonly path: string,
    private readonly log: StoreLog,
  ) {}

  /** Once for the same damage: a file that can't be written anew has it at the next start, too. */
  async keep({ lines, digest }: Damage): Promise<void> {
    try {
      const names = await this.names();
      if (names.some((name) => name.endsWith(`-${digest}`))) return;
      const copy = `${this.path}.corrupt-${Date.now()}-${digest}`;
      // A link takes no room, which a copy may not find.
      await link(this.path, copy).catch(() => copyWhole(this.path, copy));
      const data = { copy: basename(copy), lines };
      this.log('WARN', 'Lines of timer.db could not be read; the file was kept', data);
    } catch (error) {
      const data = { lines, error: String(error) };
      this.log('ERROR', 'Lines of timer.db could not be read, and the file not be kept', data);
      throw error;
    }
  }

  async areThere(): Promise<boolean> {
    return (await this.names()).length > 0;
  }

  /** Those that nobody has mended in time. */
  async removeOld(now = Date.now()): Promise<void> {
    await this.remove((keptAt) => keptAt < now - KEPT_MS);
  }

  async removeAll(): Promise<void> {
    await this.remove(() => true);
  }

  private async remove(isUnwanted: (keptAt: number) => boolean): Promise<void> {
    for (const name of await this.names()) {
      const [, keptAt] = COPY.exec(name) ?? [];
      if (isUnwanted(Number(keptAt))) await rm(join(dirname(this.path), name), { force: true });
    }
  }

  private async names(): Promise<string[]> {
    const names = await readdir(dirname(this.path));
    return names.filter((name) => name.startsWith(basename(this.path)) && COPY.test(name));
  }
}

/** With the time of the copy and the digest of the damage. */
const COPY = /\.corrupt-(\d+)-[\da-f]+$/;

async function copyWhole(from: string, to: string): Promise<void> {
  const partial = `${from}.copy`;
  try {
    await copyFile(from, partial);
    await chmod(partial, 0o600).catch(() => undefined);
    await flushFile(partial);
    await rename(partial, to);
  } catch (error) {
    await rm(partial, { force: true }).catch(() => undefined);
    throw error;
  }
}
