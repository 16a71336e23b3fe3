import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';

import { tsToLocalDateStr } from '@common/time/local-day';
import { RENAME_PAUSES, renameWithRetry, retryWhileBusy } from '@main/shared/files/busy-files';
import { ifMissing } from '@main/shared/files/missing-files';

import { DamagedFileError } from '../documents/document-database';
import { RestoreJournal } from './restore-journal';
import { PREVIOUS_FOLDER } from './restore-swap';

const STAGING_FOLDER = '.restore-staging';

/** Where a restore works: beside the live files, so that renames are enough to swap them. */
export class RestoreFolders {
  readonly dataStaging: string;
  readonly userStaging: string;
  readonly journal: RestoreJournal;

  constructor(
    readonly data: string,
    readonly user: string,
    private readonly log: (level: 'WARN' | 'ERROR', message: string, data?: object) => void,
  ) {
    this.dataStaging = join(data, STAGING_FOLDER);
    this.userStaging = join(user, STAGING_FOLDER);
    this.journal = new RestoreJournal(data);
  }

  private get previous(): string[] {
    return [join(this.data, PREVIOUS_FOLDER), join(this.user, PREVIOUS_FOLDER)];
  }

  async removeStaging(): Promise<void> {
    for (const folder of [this.dataStaging, this.userStaging]) {
      await rm(folder, { recursive: true, force: true });
    }
  }

  /** Removes what earlier restores left, unless it may be the only copy of the user's files. */
  async removeLeftovers(): Promise<{ removed: boolean; interrupted: boolean }> {
    if (this.journal.read()) {
      const message = 'A restore was interrupted mid-swap; its previous files are kept';
      this.log('ERROR', message, { journal: this.journal.path, previous: this.previous });
      return { removed: false, interrupted: true };
    }
    await this.removeStaging();
    for (const folder of this.previous) await rm(folder, { recursive: true, force: true });
    return { removed: true, interrupted: false };
  }

  /**
   * Finishes a swap that was cut off, before anything reads the files; answers whether there was one.
   * A damaged journal must not lock the data away that is there: then everything stays as it lies.
   */
  async finishSwap(): Promise<boolean> {
    try {
      return await retryWhileBusy(async () => this.journal.finishSwap(), RENAME_PAUSES);
    } catch (error) {
      const mayLoad = error instanceof DamagedFileError && existsSync(join(this.data, 'timer.db'));
      if (!mayLoad) throw error;
      await this.setDamagedRestoreAside(restoreStamp());
      return false;
    }
  }

  /**
   * After a swap that could not be undone, the user restores the safety backup. The files that were
   * left aside stay, under a name of their own.
   */
  async setFailedSwapAside(stamp: string): Promise<void> {
    try {
      if (!this.journal.read()?.rollbackFailed) return;
    } catch (error) {
      if (!(error instanceof DamagedFileError)) throw error;
      return this.setDamagedRestoreAside(stamp);
    }
    await setAside(this.previous, stamp);
    this.journal.delete();
  }

  /** Nobody knows which of its files the user needs. */
  private async setDamagedRestoreAside(stamp: string): Promise<void> {
    const folders = [...this.previous, this.dataStaging, this.userStaging];
    // The journal comes last: without it, the clean-up takes what still has its name.
    await setAside([...folders, this.journal.path], stamp);
    const message = 'The journal of a restore is damaged; what the restore left was set aside';
    this.log('ERROR', message, { stamp, folders: [this.data, this.user] });
  }
}

async function setAside(paths: readonly string[], stamp: string): Promise<void> {
  for (const path of paths) await ifMissing(renameWithRetry(path, `${path}-${stamp}`), undefined);
}

/** "YYYY-MM-DD-HHMMSS" in local time. */
export function restoreStamp(time = new Date()): string {
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()];
  const digits = clock.map((part) => String(part).padStart(2, '0')).join('');
  return `${tsToLocalDateStr(time.getTime())}-${digits}`;
}
