import { app } from 'electron';
import { readdir, rm } from 'node:fs/promises';
import path from 'node:path';
import { logSession } from './session-log';

/**
 * Deletes lasting partitions from the disk, none of which may be in use. Electron keeps each in a
 * folder of its name, in small letters.
 */
export async function removePartitions(
  isUnwanted: (partitionInSmallLetters: string) => boolean,
): Promise<void> {
  const folder = path.join(app.getPath('sessionData'), 'Partitions');
  // There is none before the first sign-in.
  const names = await readdir(folder).catch(() => []);
  for (const name of names) {
    if (!isUnwanted(`persist:${name}`)) continue;
    try {
      await rm(path.join(folder, name), { recursive: true, maxRetries: 3 });
      logSession('INFO', 'Removed a session without an account', { name });
    } catch (error) {
      logSession('WARN', 'Could not remove a session without an account', error);
    }
  }
}
