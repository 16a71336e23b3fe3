import {
  closeSync,
  copyFileSync,
  existsSync,
  fsyncSync,
  openSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { open, rm, writeFile, type FileHandle } from 'node:fs/promises';

import { renameBlocking, renameWithRetry } from './busy-files';

/**
 * Small state files are written beside themselves, flushed and renamed into place: a crash leaves
 * the former text or the new one, never half of it. Writes of one file must not overlap; its owner
 * runs them one after another.
 */
interface StateFileOptions {
  /** Permissions of the file; the system's default when absent. */
  mode?: number;
  /** Where the text is written first; the file's name with ".tmp" when absent. */
  temporaryPath?: string;
  /** Waits in milliseconds before each further try of a rename that meets a busy file. */
  renamePauses?: readonly number[];
  /** Writes the file in place when it can't be replaced by a rename. */
  writeDirectlyOnFailure?: boolean;
}

export async function writeStateFile(
  path: string,
  /** In pieces when it is long. */
  text: string | readonly string[],
  options: StateFileOptions = {},
): Promise<void> {
  const { mode, temporaryPath = `${path}.tmp`, renamePauses = [] } = options;
  try {
    await writeFlushed(temporaryPath, text, mode);
    await renameWithRetry(temporaryPath, path, renamePauses);
  } catch (error) {
    await rm(temporaryPath, { force: true }).catch(() => undefined);
    if (!options.writeDirectlyOnFailure) throw error;
    await writeFile(path, text, { mode });
  }
}

/**
 * Opens a new file in place of one that a crash left, which would keep its own mode. The mode is not
 * set afterwards: memory sticks and network drives refuse that.
 */
export async function openNew(path: string, mode?: number): Promise<FileHandle> {
  await rm(path, { force: true });
  return open(path, 'wx', mode);
}

async function writeFlushed(
  path: string,
  text: string | readonly string[],
  mode: number | undefined,
): Promise<void> {
  const file = await openNew(path, mode);
  try {
    for (const piece of [text].flat()) await file.writeFile(piece);
    await file.sync();
  } finally {
    await file.close();
  }
}

interface BlockingStateFileOptions {
  mode?: number;
  /** Keeps the former text in the file's name with ".bak". */
  keepBackup?: boolean;
  /** A backup that can't be made doesn't stop the write; the owner hears of it here. */
  onBackupFailure?: (error: unknown) => void;
  /** Tries again while the file is busy, for which the process stands still: there is no later write. */
  isLast?: boolean;
}

/** The same write for owners that must have finished when the call returns, such as at quit. */
export function writeStateFileSync(
  path: string,
  text: string,
  options: BlockingStateFileOptions = {},
): void {
  const temporaryPath = `${path}.tmp`;
  try {
    rmSync(temporaryPath, { force: true });
    const file = openSync(temporaryPath, 'wx', options.mode);
    try {
      writeFileSync(file, text);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    if (options.keepBackup && existsSync(path)) {
      try {
        copyFileSync(path, `${path}.bak`);
      } catch (error) {
        options.onBackupFailure?.(error);
      }
    }
    (options.isLast ? renameBlocking : renameSync)(temporaryPath, path);
  } catch (error) {
    rmSync(temporaryPath, { force: true });
    throw error;
  }
}
