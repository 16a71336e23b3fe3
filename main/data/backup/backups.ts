import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';

import type { BackupInspectResult, BackupSummary } from '@common/backup/records';
import { messageOf } from '@common/errors/message-of';
import type { SessionManager } from '@main/accounts/session-manager';
import { errorCode } from '@main/shared/files/busy-files';

import type { DataManager } from '../data-manager';
import type { StoredDocument } from '../documents/document';
import { AccountCookies } from './account-cookies';
import { readBackup, writeBackup } from './backup-file';
import type { BackupLog } from './backup-log';
import { LARGEST_FILE_BYTES, readManagedFiles } from './managed-files';
import { describe, type BackupPayload } from './payload';
import { RestoreFolders, restoreStamp } from './restore-folders';
import type { ReplacedCookies } from './restore-journal';
import { SwapError, type RestoreUnit, type RollbackFailure } from './restore-swap';
import { canEncrypt } from './secure-storage';
import { stageRestore } from './stage-restore';

interface BackupParts {
  dataManager: Pick<DataManager, 'db' | 'exportAll' | 'quiesce'>;
  sessions: SessionManager;
  userFolder: string;
  log: BackupLog;
  flushNotes: () => Promise<void>;
}

type BackupInspection = Omit<Extract<BackupInspectResult, { ok: true }>, 'ok'>;

/** A restore whose files are laid out and take the live ones' place when the app quits. */
interface RestorePlan {
  units: readonly RestoreUnit[];
  cookiesByAccount: BackupPayload['cookiesByAccount'];
  safetyBackupPath: string;
  safetyEncrypted: boolean;
  summary: BackupSummary;
}

type RestoreOutcome =
  | { ok: true }
  | {
      ok: false;
      error: string;
      rolledBack: boolean;
      rollbackFailures: readonly RollbackFailure[];
    };

/** Saves everything that the app keeps on the computer into one file, and restores it from there. */
export class Backups {
  private readonly folders: RestoreFolders;
  private readonly cookies: AccountCookies;
  /** From the first step of a restore until the app quits. */
  private isRestoring = false;
  private pending: RestorePlan | null = null;

  constructor(private readonly parts: BackupParts) {
    const { dataManager, userFolder, log, sessions } = parts;
    this.folders = new RestoreFolders(dirname(dataManager.db.path), userFolder, log);
    this.cookies = new AccountCookies(sessions, log);
  }

  /** Where the data of now is saved before a restore, and whether encrypted. */
  async safetyBackupTarget(): Promise<{ folder: string; encrypted: boolean }> {
    const folder = join(this.parts.userFolder, 'Safety Backups');
    return { folder, encrypted: await canEncrypt() };
  }

  async createBackup(
    filePath: string,
    { encrypt = true }: { encrypt?: boolean } = {},
  ): Promise<BackupSummary & { encrypted: boolean; filePath: string }> {
    const documents = await this.parts.dataManager.exportAll();
    return this.write(filePath, await this.payloadWith(documents, LARGEST_FILE_BYTES), encrypt);
  }

  async inspect(filePath: string): Promise<BackupInspection> {
    const { payload, ...backup } = await readBackup(filePath);
    const { folder } = await this.safetyBackupTarget();
    return { ...backup, filePath, safetyBackupFolder: folder, summary: describe(payload) };
  }

  /**
   * Saves the data of now and lays out the backup's, which takes its place when the app quits. Until
   * then nothing of the live data changes.
   */
  async prepare(filePath: string): Promise<RestorePlan> {
    if (this.isRestoring) throw new Error('A restore is already under way.');
    this.isRestoring = true;
    try {
      const { payload } = await readBackup(filePath);
      this.pending = await this.prepareRestore(payload);
      return this.pending;
    } catch (error) {
      this.isRestoring = false;
      throw error;
    }
  }

  /** The prepared restore, once; the quitting app commits it. */
  takePendingRestore(): RestorePlan | null {
    const { pending } = this;
    this.pending = null;
    return pending;
  }

  /** The app isn't to quit after all: everything stays as it is, and another restore can begin. */
  async dropPendingRestore(): Promise<void> {
    if (!this.pending) return;
    this.pending = null;
    // The next restore or start removes what can't go now.
    await this.folders.removeStaging().catch(() => undefined);
    this.isRestoring = false;
  }

  /**
   * Undoes a restore that was cut off after it had replaced cookies and before it swapped the files.
   * Must run before a page or a request uses them.
   */
  async undoInterruptedRestore(): Promise<void> {
    const replaced = this.folders.journal.read()?.cookies;
    if (!replaced) return;
    this.parts.log('WARN', 'A restore was cut off; the accounts get their previous cookies back');
    await this.putCookiesBack(replaced);
  }

  /** Removes what earlier restores left; nothing while a restore needs it. */
  async removeRestoreLeftovers(): Promise<{ removed: boolean; interrupted: boolean }> {
    if (this.isRestoring) return { removed: false, interrupted: false };
    return this.folders.removeLeftovers();
  }

  /** Swaps the files in. The app must have stopped its work, and ends afterwards either way. */
  async commitRestore(plan: RestorePlan): Promise<RestoreOutcome> {
    const { log, flushNotes, dataManager } = this.parts;
    await flushNotes().catch(() => undefined);
    await dataManager.quiesce().catch((error: unknown) => {
      const data = { error: String(error) };
      log('WARN', 'Could not confirm the stores were idle before restoring', data);
    });
    const previous = await this.refreshSafetyBackup(plan);

    const { journal } = this.folders;
    const { cookiesByAccount, safetyBackupPath, summary } = plan;
    const replaced = { accountUuids: Object.keys(cookiesByAccount), safetyBackupPath };
    let cookiesRestored: number;
    try {
      await journal.beginWithCookies(replaced);
      cookiesRestored = await this.cookies.replace(cookiesByAccount);
    } catch (error) {
      log('ERROR', 'Restoring cookies failed; no files were changed', { error: String(error) });
      await this.putCookiesBack(replaced, previous);
      return { ok: false, error: messageOf(error), rolledBack: true, rollbackFailures: [] };
    }

    try {
      await journal.swap(plan.units);
    } catch (error) {
      const rollbackFailures = error instanceof SwapError ? error.rollbackFailures : [];
      const rolledBack = rollbackFailures.length === 0;
      const failure = { error: messageOf(error), rolledBack, rollbackFailures };
      const code = errorCode(error instanceof SwapError ? error.cause : error);
      log('ERROR', 'Restore swap failed', { ...failure, code });
      await this.putCookiesBack(replaced, previous);
      return { ok: false, ...failure };
    }
    await this.folders.removeStaging().catch(() => undefined);
    log('INFO', 'Backup restored', { ...summary, cookiesRestored, safetyBackupPath });
    return { ok: true };
  }

  private async prepareRestore(payload: BackupPayload): Promise<RestorePlan> {
    const stamp = restoreStamp();
    await this.folders.setFailedSwapAside(stamp);
    if ((await this.folders.removeLeftovers()).interrupted) {
      throw new Error(
        'An earlier restore did not finish, so its previous files are being kept. Contact support before restoring again.',
      );
    }
    const { folder, encrypted } = await this.safetyBackupTarget();
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const safetyBackupPath = join(folder, `lumivane-desktop-before-restore-${stamp}.json`);
    await this.write(safetyBackupPath, await this.currentData(), encrypted);

    const { log } = this.parts;
    try {
      const { units, rawEvents, files } = await stageRestore(payload, this.folders, log);
      const summary = { ...describe(payload), files };
      const { documents } = summary;
      log('INFO', 'Restore prepared', { safetyBackupPath, documents, rawEvents, files });
      const { cookiesByAccount } = payload;
      return { units, cookiesByAccount, safetyBackupPath, safetyEncrypted: encrypted, summary };
    } catch (error) {
      await this.folders.removeStaging();
      throw error;
    }
  }

  /**
   * Everything there is: what a safety backup lacks is gone with the live files. A damaged database
   * must not stop the restore that would mend it.
   */
  private async currentData(): Promise<BackupPayload> {
    return this.payloadWith(await this.parts.dataManager.exportAll({ salvage: true }), Infinity);
  }

  private async payloadWith(
    documents: StoredDocument[],
    largestFile: number,
  ): Promise<BackupPayload> {
    const accounts = documents.flatMap(({ type, uuid }) =>
      type === 'account' && typeof uuid === 'string' && uuid !== '' ? [uuid] : [],
    );
    return {
      documents,
      cookiesByAccount: await this.cookies.read(accounts),
      files: await readManagedFiles(this.parts.userFolder, largestFile),
    };
  }

  private async write(
    filePath: string,
    payload: BackupPayload,
    encrypted: boolean,
  ): Promise<BackupSummary & { encrypted: boolean; filePath: string }> {
    const summary = await writeBackup(filePath, payload, { encrypted });
    const written = { filePath, encrypted, ...summary };
    this.parts.log('INFO', 'Backup written', written);
    return written;
  }

  /** Takes in what changed since the restore was prepared. Answers the data of now. */
  private async refreshSafetyBackup(plan: RestorePlan): Promise<BackupPayload | null> {
    let current: BackupPayload | null = null;
    try {
      current = await this.currentData();
      await this.write(plan.safetyBackupPath, current, plan.safetyEncrypted);
    } catch (error) {
      const message = 'Could not refresh the safety backup; keeping the one taken at confirmation';
      this.parts.log('WARN', message, { error: String(error) });
    }
    return current;
  }

  /** With the cookies of the safety backup when nobody has the previous ones at hand. */
  private async putCookiesBack(
    { accountUuids, safetyBackupPath }: ReplacedCookies,
    previous: BackupPayload | null = null,
  ): Promise<void> {
    try {
      const { cookiesByAccount } = previous ?? (await readBackup(safetyBackupPath)).payload;
      await this.cookies.putBack(cookiesByAccount, accountUuids);
    } catch (error) {
      const data = { error: String(error) };
      this.parts.log('ERROR', 'Could not put the previous cookies back', data);
    }
    // Also after a failure: another try at the next start would end the sign-ins made since.
    this.folders.journal.endCookies();
  }
}
