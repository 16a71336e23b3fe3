import { readdir, readFile, stat } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';

/** Backups that users make leave larger files out. */
export const LARGEST_FILE_BYTES = 8_388_608;

const NOTES_FOLDER = 'notepad';
const SINGLE_FILES = ['tab-state.json', 'quick-notepad.md', 'quick-notepad-meta.json'];

/** What a backup holds of the user-data folder, and a restore replaces there. */
export const MANAGED_ENTRIES: readonly string[] = [...SINGLE_FILES, NOTES_FOLDER];

/** Whether a path, relative to the user-data folder and without "..", is one that backups write. */
export function isManagedPath(path: string): boolean {
  return SINGLE_FILES.includes(path) || path.startsWith(`${NOTES_FOLDER}${sep}`);
}

/** The files' bytes in Base64 by relative path. What can't be read, or is too large, is left out. */
export async function readManagedFiles(
  userFolder: string,
  largestBytes: number,
): Promise<Record<string, string>> {
  const notes = await readdir(join(userFolder, NOTES_FOLDER), {
    recursive: true,
    withFileTypes: true,
  }).catch(() => []);
  const paths = [
    ...SINGLE_FILES.map((name) => join(userFolder, name)),
    ...notes.map((entry) => join(entry.parentPath, entry.name)),
  ];
  const files: Record<string, string> = {};
  for (const path of paths) {
    const bytes = await readSmallFile(path, largestBytes);
    if (bytes) files[relative(userFolder, path).split(sep).join('/')] = bytes.toString('base64');
  }
  return files;
}

async function readSmallFile(path: string, largestBytes: number): Promise<Buffer | null> {
  try {
    const file = await stat(path);
    return file.isFile() && file.size <= largestBytes ? await readFile(path) : null;
  } catch {
    return null;
  }
}
