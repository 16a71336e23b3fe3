import { rename, rm } from 'node:fs/promises';
import { join } from 'node:path';

import { ifMissing } from '@main/shared/files/missing-files';

import type { BackupLog } from './backup-log';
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
    private readonly log: BackupLog,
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
   * After a swap that could not be undone, the user restores the safety backup. The files that were
   * left aside stay, under a name of their own.
   */
  async setFailedSwapAside(stamp: string): Promise<void> {
    if (!this.journal.read()?.rollbackFailed) return;
    for (const folder of this.previous) {
      await ifMissing(rename(folder, `${folder}-${stamp}`), undefined);
    }
    this.journal.delete();
  }
}
