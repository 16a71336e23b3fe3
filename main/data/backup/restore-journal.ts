import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';

import { errorCode } from '@main/shared/files/busy-files';
import { flushFolder } from '@main/shared/files/flush';
import { writeStateFileSync } from '@main/shared/files/state-file';

import { swapUnits, SwapError, type RestoreUnit } from './restore-swap';

/** Whose cookies a restore replaces, and where those of before are kept. */
export interface ReplacedCookies {
  accountUuids: readonly string[];
  safetyBackupPath: string;
}

interface Journal {
  startedAt: string;
  /** Until the files are swapped: the data is the former, so the former cookies belong to it. */
  cookies?: ReplacedCookies;
  units?: readonly RestoreUnit[];
  /** The swap failed, and so did putting everything back. */
  rollbackFailed?: boolean;
}

/** Lies in the data folder while a restore replaces cookies and swaps files. */
export class RestoreJournal {
  readonly path: string;

  constructor(private readonly dataFolder: string) {
    this.path = join(dataFolder, '.restore-journal.json');
  }

  /** Null when no restore is under way. */
  read(): Journal | null {
    try {
      // Written whole or not at all, and here alone.
      return JSON.parse(readFileSync(this.path, 'utf8')) as Journal;
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return null;
      throw error;
    }
  }

  /** To be called before the first cookie changes. */
  async beginWithCookies(cookies: ReplacedCookies): Promise<void> {
    this.write({ startedAt: new Date().toISOString(), cookies });
    await flushFolder(this.dataFolder);
  }

  /** The cookies are those of before again, or as near to them as they get. */
  endCookies(): void {
    if (this.read()?.cookies) this.delete();
  }

  /**
   * Swaps the files so that the next start can finish it when it is cut off. After a failure that
   * left everything as it was, the cookies are still to be put back.
   */
  async swap(units: readonly RestoreUnit[]): Promise<void> {
    const before = this.read();
    const journal: Journal = { startedAt: new Date().toISOString(), units };
    this.write(journal);
    await flushFolder(this.dataFolder);
    try {
      swapUnits(units);
      for (const root of new Set(units.map(({ root }) => root))) await flushFolder(root);
    } catch (error) {
      if (error instanceof SwapError && error.rollbackFailures.length > 0) {
        this.write({ ...journal, rollbackFailed: true });
      } else {
        this.returnTo(before);
      }
      throw error;
    }
    this.delete();
  }

  /**
   * Finishes a swap that was cut off. Must run before anything reads the files: the database would
   * begin an empty file in the place of one that is on its way. Answers whether there was one.
   */
  finishSwap(): boolean {
    const journal = this.read();
    if (!journal?.units || journal.rollbackFailed) return false;
    swapUnits(journal.units);
    this.delete();
    return true;
  }

  delete(): void {
    rmSync(this.path, { force: true });
  }

  private returnTo(journal: Journal | null): void {
    try {
      if (journal) return this.write(journal);
    } catch {
      // On a full disk: the swap's own journal must not stay either way.
    }
    this.delete();
  }

  private write(journal: Journal): void {
    writeStateFileSync(this.path, JSON.stringify(journal), { mode: 0o600, isLast: true });
  }
}
