import { open } from 'node:fs/promises';

/** Makes a file's contents last through a power cut. */
export async function flushFile(path: string): Promise<void> {
  const file = await open(path, 'r+');
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}

/** Makes names in the folder last. Windows can't flush a folder and doesn't need it. */
export async function flushFolder(path: string): Promise<void> {
  try {
    const folder = await open(path, 'r');
    try {
      await folder.sync();
    } finally {
      await folder.close();
    }
  } catch {
    // The flush only narrows the time in which a power cut brings the former state back.
  }
}
