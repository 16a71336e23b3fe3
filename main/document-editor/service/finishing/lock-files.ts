import { isBusy } from '@main/shared/files/busy-files';
import { open, readdir } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { askDrive } from '../../files/drives';
import { isOpenForWriting } from '../../files/open-files';

/** How sure the files beside a document make it that its app holds it. */
interface Traces {
  isHeld: boolean;
  /** Left behind by a crash too; on Windows their app keeps them open. */
  ownerFiles: string[];
}

/** What apps put beside a document while they have it open. */
export function tracesOf(documentName: string, folderItems: readonly string[]): Traces {
  const name = documentName.toLowerCase();
  const extension = path.extname(name);
  const stem = extension ? name.slice(0, -extension.length) : name;
  const ownerFiles: string[] = [];
  for (const original of folderItems) {
    const item = original.toLowerCase();
    if (isLockOf(item, { name, stem, extension })) return { isHeld: true, ownerFiles: [] };
    if (!item.startsWith('~$')) continue;
    // The first two letters of a long name give way to the mark.
    const rest = item.slice(2);
    const isShortened = name.endsWith(rest) && rest.length >= name.length - 2;
    if (rest === name || isShortened) ownerFiles.push(original);
  }
  return { isHeld: false, ownerFiles };
}

function isLockOf(
  item: string,
  { name, stem, extension }: { name: string; stem: string; extension: string },
): boolean {
  if (item === `.~lock.${name}#`) return true;
  if (item === `${stem}.dwl` || item === `${stem}.dwl2`) return true;
  if (extension && item === `~$$${stem}.~${extension.slice(1)}`) return true;
  if (!item.startsWith('~') || item.startsWith('~$') || !item.endsWith('.idlk')) return false;
  const [, start = ''] = item.split('~');
  return start !== '' && stem.startsWith(start);
}

/**
 * Whether the document's app has it open, as far as anything tells. Lock files alone don't: some apps
 * drop theirs when a save fails.
 */
export async function isHeldByItsApp(document: string, options?: Probing): Promise<boolean> {
  if (!document) return false;
  return (await hasLock(document, options)) || (await isOpenForWriting(document));
}

interface Probing {
  /** Tells leftovers of a crash on Windows. */
  probe?: boolean;
}

/** Whether its app's lock files lie beside the document. */
export async function hasLock(document: string, { probe = true }: Probing = {}): Promise<boolean> {
  const folder = path.dirname(document);
  const items = await askDrive(document, () => readdir(folder)).catch((): string[] => []);
  const { isHeld, ownerFiles } = tracesOf(path.basename(document), items);
  if (isHeld || ownerFiles.length === 0) return isHeld;
  if (!probe || process.platform !== 'win32') return true;
  for (const ownerFile of ownerFiles) {
    try {
      const file = await open(path.join(folder, ownerFile), 'r+');
      await file.close();
    } catch (error) {
      if (isBusy(error)) return true;
    }
  }
  return false;
}

/** Completes once no app holds the document. Without a lock file nothing beside it would tell. */
export async function whenLetGo(
  document: string,
  { everyMs, signal }: { everyMs: number; signal: AbortSignal },
): Promise<void> {
  while (await isHeldByItsApp(document, { probe: false })) {
    await pause(everyMs, undefined, { signal, ref: false });
  }
}
