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

/** Takes a document off this computer: into the trash, or for good when it still is as it was seen. */
export async function removeCopy(
  document: string,
  seen: Look | 'to-trash' | null,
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
  return { kind: 'removed', leftOver: await tidyFolder(path.dirname(document)) };
}

/** Answers what the person put there, which stays. */
async function tidyFolder(folder: string): Promise<string[]> {
  const items = await readdir(folder).catch((): string[] => []);
  const others = items.filter((item) => !LEFTOVERS.test(item));
  for (const item of items) {
    if (LEFTOVERS.test(item)) await rm(path.join(folder, item)).catch(() => undefined);
  }
  if (others.length === 0) await rmdir(folder).catch(() => undefined);
  return others;
}
