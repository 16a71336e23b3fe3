import { chmod, copyFile, readdir, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';

import { retryWhileBusy } from '@main/shared/files/busy-files';
import { flushFile, flushFolder } from '@main/shared/files/flush';

import type { DocumentDatabase } from '../../documents/document-database';
import { BACKUP_PATTERN, PARTIAL_BACKUP_PATTERN } from '../leftover-copies';
import type { StoreLog } from '../raw-event-store';

const KEPT_BACKUPS = 2;

/** Copies the database's file with every change so far. Answers the copy's name. */
export async function backUpDatabase(
  database: DocumentDatabase,
  { time, retryDelays }: { time: number; retryDelays: readonly number[] },
): Promise<string> {
  const name = `timer.db.pre-raw-events.${stampOf(time)}.bak`;
  const path = join(dirname(database.path), name);
  const partial = `${path}.partial`;
  try {
    await retryWhileBusy(async () => {
      await database.betweenCommands(() => copyFile(database.path, partial));
      await chmod(partial, 0o600).catch(() => undefined);
      await flushFile(partial);
      await rename(partial, path);
    }, retryDelays);
  } catch (error) {
    await rm(partial, { force: true }).catch(() => undefined);
    throw error;
  }
  await flushFolder(dirname(path));
  return name;
}

export async function isUsableBackup(folder: string, name: string | undefined): Promise<boolean> {
  if (!name || !BACKUP_PATTERN.test(name)) return false;
  return stat(join(folder, name)).then(
    (file) => file.isFile() && file.size > 0,
    () => false,
  );
}

/** Keeps the newest backups. Their names sort by time. */
export async function removeOlderBackups(folder: string, log: StoreLog): Promise<void> {
  const names = await readdir(folder);
  const older = names
    .filter((name) => BACKUP_PATTERN.test(name))
    .sort()
    .slice(0, -KEPT_BACKUPS);
  const inUse: string[] = [];
  for (const name of [...older, ...names.filter((name) => PARTIAL_BACKUP_PATTERN.test(name))]) {
    await rm(join(folder, name), { force: true }).catch(() => inUse.push(name));
  }
  if (inUse.length === 0) return;
  log('WARN', 'Older backups of timer.db are in use; left for the next run', { files: inUse });
}

/** "YYYYMMDD-HHMMSS" in UTC. */
function stampOf(time: number): string {
  return new Date(time).toISOString().slice(0, 19).replaceAll(/[-:]/g, '').replace('T', '-');
}
