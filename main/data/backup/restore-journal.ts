import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';

import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { errorCode } from '@main/shared/files/busy-files';
import { flushFolder } from '@main/shared/files/flush';
import { writeStateFileSync } from '@main/shared/files/state-file';

import { DamagedFileError } from '../documents/document-database';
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

  /** Null when no restore is under way. Throws a `DamagedFileError` when nobody can tell. */
  read(): Journal | null {
    const text = this.readText();
    if (text === null) return null;
    const journal = parseJson(text);
    if (!isJournal(journal)) throw new DamagedFileError(this.path, 1);
    return journal;
  }

  private readText(): string | null {
    try {
      return readFileSync(this.path, 'utf8');
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return null;
      // A folder in its place.
      if (errorCode(error) === 'EISDIR') return '';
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

function isJournal(value: unknown): value is Journal {
  if (!isRecord(value)) return false;
  const { units = [], cookies } = value;
  const isUnit = (unit: unknown): boolean =>
    isRecord(unit) &&
    typeof unit['root'] === 'string' &&
    typeof unit['name'] === 'string' &&
    (unit['staged'] === null || typeof unit['staged'] === 'string');
  const isReplacement = (replaced: unknown): boolean =>
    isRecord(replaced) &&
    Array.isArray(replaced['accountUuids']) &&
    typeof replaced['safetyBackupPath'] === 'string';
  return (
    Array.isArray(units) && units.every(isUnit) && (cookies === undefined || isReplacement(cookies))
  );
}
