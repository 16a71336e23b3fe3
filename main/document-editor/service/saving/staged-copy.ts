import { errorCode, isBusy } from '@main/shared/files/busy-files';
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { copyFile, mkdir, rm, stat } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { signatureOf } from '../../files/file-signature';
import { digestOf } from '../local-copy';
import { BUSY_TRIES, type EditorTiming } from '../timing';

/** The bytes of one save, which stay the same while they go up. */
export interface StagedCopy {
  path: string;
  hash: string;
  size: number;
  /** Of the local copy when it was taken. */
  signature: string;
}

interface Source {
  path: string;
  /** The signature under which the file came to rest; null when it wasn't seen to yet. */
  restingAt: string | null;
}

type CopyTiming = Pick<EditorTiming, 'busyPauseMs' | 'stabilityMs' | 'missingGraceMs'>;

export async function stageCopy(
  folder: string,
  source: Source,
  timing: CopyTiming,
): Promise<StagedCopy> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const staged = path.join(folder, `${randomUUID()}${path.extname(source.path)}`);
  try {
    const signature = await copyWhenReadable(source, staged, timing);
    const { size } = await stat(staged);
    return { path: staged, hash: await digestOf(staged), size, signature };
  } catch (error) {
    await discardStaged(staged);
    throw error;
  }
}

export const discardStaged = (staged: string): Promise<void> =>
  rm(staged, { force: true }).catch(() => undefined);

/**
 * Copies a whole save, never the beginning of one or parts of two. Answers its signature. An empty
 * file gets more time: most apps empty it before they write.
 */
async function copyWhenReadable(
  source: Source,
  staged: string,
  { busyPauseMs, stabilityMs, missingGraceMs }: CopyTiming,
): Promise<string> {
  let seen = { signature: source.restingAt, at: performance.now() - stabilityMs };
  for (let tries = 0; tries <= BUSY_TRIES; tries += 1) {
    try {
      const before = await stat(source.path);
      const signature = signatureOf(before);
      if (signature !== seen.signature) seen = { signature, at: performance.now() };
      const restedMs = Math.max(Date.now() - before.mtimeMs, performance.now() - seen.at);
      if (restedMs < (before.size > 0 ? stabilityMs : missingGraceMs)) {
        await pause(stabilityMs);
        continue;
      }
      await copyFile(source.path, staged, constants.COPYFILE_FICLONE);
      if (signatureOf(await stat(source.path)) === signature) return signature;
    } catch (error) {
      if (errorCode(error) === 'ENOSPC') throw error;
      if (!isBusy(error)) throw new Error("The file couldn't be read.", { cause: error });
      await pause(busyPauseMs);
    }
  }
  throw new Error(
    'The file is locked by the app editing it. Save and close it, then click Upload.',
  );
}
