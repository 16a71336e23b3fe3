import { readlinkSync } from 'node:fs';
import { readdir, readFile, realpath, stat } from 'node:fs/promises';
import path from 'node:path';

import { ifMissing } from '@main/shared/files/missing-files';

/** Elsewhere no system tells which programs have a file open. */
export const tellsWhoHasFilesOpen = process.platform === 'linux';

/** One open file of one program. */
interface Handle {
  /** Leads to the open file itself, whatever has happened to its name. */
  path: string;
  /** Where the file lies, as the system tells it. */
  target: string;
}

const REMOVED = ' (deleted)';

/**
 * Whether a program has the file open to write to it, also after the file was removed. Readers
 * don't count: an indexer or a backup looks at every new file.
 */
export async function isOpenForWriting(file: string): Promise<boolean> {
  if (!tellsWhoHasFilesOpen) return false;
  const name = path.basename(file);
  const named = (await openFiles()).filter(({ target }) => {
    const found = path.basename(target);
    return found === name || found === name + REMOVED;
  });
  if (named.length === 0) return false;
  const wanted = await ifMissing(stat(file), null);
  const folder = await realpath(path.dirname(file)).catch(() => path.dirname(file));
  for (const handle of named) {
    const isSame = wanted
      ? await leadsTo(handle, wanted)
      : handle.target === path.join(folder, name) + REMOVED;
    if (isSame && (await isWriting(handle))) return true;
  }
  return false;
}

/** By the file's number: programs in a container know it under another name. */
async function leadsTo(handle: Handle, { dev, ino }: { dev: number; ino: number }) {
  const found = await stat(handle.path).catch(() => null);
  return found?.ino === ino && found.dev === dev;
}

async function isWriting({ path: handle }: Handle): Promise<boolean> {
  const info = await readFile(handle.replace('/fd/', '/fdinfo/'), 'utf8').catch(() => '');
  const mode = parseInt(/^flags:\s*([0-7]+)/m.exec(info)?.[1] ?? '0', 8) & 3;
  return mode !== 0;
}

let running: Promise<Handle[]> | null = null;

/** Who asks while others wait for the answer shares it. */
function openFiles(): Promise<Handle[]> {
  running ??= listOpenFiles().finally(() => (running = null));
  return running;
}

async function listOpenFiles(): Promise<Handle[]> {
  const processes = (await readdir('/proc').catch(() => [])).filter((name) => /^\d+$/.test(name));
  const handles: Handle[] = [];
  for (const id of processes) {
    // Those of other people and of the system stay closed.
    const folder = `/proc/${id}/fd`;
    for (const number of await readdir(folder).catch(() => [])) {
      const target = readLink(`${folder}/${number}`);
      if (target.startsWith('/') && !target.startsWith('/dev/')) {
        handles.push({ path: `${folder}/${number}`, target });
      }
    }
  }
  return handles;
}

/** At once: the system has the answer ready, and there are thousands of them. */
function readLink(link: string): string {
  try {
    return readlinkSync(link);
  } catch {
    return '';
  }
}
