import { isBusy } from '@main/shared/files/busy-files';
import { shell } from 'electron';
import { existsSync, rmSync } from 'node:fs';
import { readdir, rm, rmdir } from 'node:fs/promises';
import path from 'node:path';

import { isStill, type Look } from '../local-copy';

/** "changed": it was saved after it was looked at, and stays. */
type Removal =
  | { kind: 'removed'; leftOver: string[] }
  | { kind: 'busy' | 'changed' }
  | { kind: 'failed'; error: unknown };

/** Whole names, and beginnings and endings, of what systems and apps leave beside a document. */
const LEFTOVERS =
  /^(?:\.ds_store|thumbs\.db|desktop\.ini|\._.*|~\$.*|\.~lock\..*|.*\.(?:dwl2?|idlk)|\.download-.*\.part)$/is;

interface Removing {
  /** The lock files of an app that holds the document stay. */
  isHeld?: boolean;
  /** An app that still shows the document could save it in no folder that is gone. */
  keepsFolder?: boolean;
}

/** Takes a document off this computer: into the trash, or for good when it still is as it was seen. */
export async function removeCopy(
  document: string,
  seen: Look | 'to-trash' | null,
  { isHeld = false, keepsFolder = false }: Removing = {},
): Promise<Removal> {
  try {
    if (seen === 'to-trash') {
      if (existsSync(document)) await shell.trashItem(document);
    } else {
      if (!isStill(document, seen)) return { kind: 'changed' };
      rmSync(document, { force: true });
    }
  } catch (error) {
    return isBusy(error) ? { kind: 'busy' } : { kind: 'failed', error };
  }
  const folder = path.dirname(document);
  const leftOver = await othersIn(folder);
  if (!isHeld) await removeLeftovers(folder);
  // Only an empty one goes.
  if (!isHeld && !keepsFolder) await rmdir(folder).catch(() => undefined);
  return { kind: 'removed', leftOver };
}

/** What the person put there. */
export async function othersIn(folder: string): Promise<string[]> {
  const items = await readdir(folder).catch((): string[] => []);
  return items.filter((item) => !LEFTOVERS.test(item));
}

async function removeLeftovers(folder: string): Promise<void> {
  const items = await readdir(folder).catch((): string[] => []);
  for (const item of items) {
    if (LEFTOVERS.test(item)) await rm(path.join(folder, item)).catch(() => undefined);
  }
}
