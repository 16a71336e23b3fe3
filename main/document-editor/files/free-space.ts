import { statfs } from 'node:fs/promises';

/**
 * With less, an app's save may have been cut short. Some systems grant a write in pieces of 2 MiB, so
 * nearly as much is free after one that failed.
 */
const LEAST_BYTES = 4 * 1_048_576;

/** Whether the disk of a folder is as good as full. Some network drives don't tell their size. */
export async function isDiskFull(folder: string): Promise<boolean> {
  const disk = await statfs(folder).catch(() => null);
  return disk !== null && disk.blocks > 0 && disk.bavail * disk.bsize < LEAST_BYTES;
}
