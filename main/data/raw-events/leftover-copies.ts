import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';

import { getMidnightTs, isLocalDay } from '@common/time/local-day';

/** Backups of the database, taken before its recorded events were moved out. */
export const BACKUP_PATTERN = /^timer\.db\.pre-raw-events\.\d{8}-\d{6}\.bak$/;
/** A backup that is being written. */
export const PARTIAL_BACKUP_PATTERN = /^timer\.db\.pre-raw-events\.\d{8}-\d{6}\.bak\.partial$/;

const DAMAGED_DAY = /^(.*)\.db\.corrupt-(\d+)$/;

/**
 * Removes old backups of the database and copies of damaged day files; all of them without a time.
 * Answers how many went. What can't be removed stays.
 */
export async function removeLeftoverCopies(
  { backupDir, corruptDir }: { backupDir: string; corruptDir: string },
  { olderThan = Infinity }: { olderThan?: number } = {},
): Promise<number> {
  const backups = await namesIn(backupDir);
  const old: string[] = [];
  for (const name of backups) {
    if (!BACKUP_PATTERN.test(name) && !PARTIAL_BACKUP_PATTERN.test(name)) continue;
    const path = join(backupDir, name);
    if ((await timeOfChange(path)) < olderThan) old.push(path);
  }
  for (const name of await namesIn(corruptDir)) {
    if (timeOfDamagedDay(name) < olderThan) old.push(join(corruptDir, name));
  }
  const removals = await Promise.allSettled(old.map((path) => rm(path)));
  return removals.filter(({ status }) => status === 'fulfilled').length;
}

/** A copy is as old as the day it is of. NaN for other files: those are never too old. */
function timeOfDamagedDay(name: string): number {
  const [, day, copiedAt] = DAMAGED_DAY.exec(name) ?? [];
  return isLocalDay(day) ? getMidnightTs(day) : Number(copiedAt);
}

async function timeOfChange(path: string): Promise<number> {
  return stat(path).then(
    ({ mtimeMs }) => mtimeMs,
    () => NaN,
  );
}

async function namesIn(folder: string): Promise<string[]> {
  return readdir(folder).catch(() => []);
}
