import type { NotepadExport } from '@common/notepad/records';
import { isRecord } from '@common/values/is-record';
import { ifMissing } from '@main/shared/files/missing-files';
import { writeStateFile } from '@main/shared/files/state-file';
import { mkdir, readFile, rm } from 'node:fs/promises';
import path from 'node:path';

const markIn = (accountFolder: string): string => path.join(accountFolder, 'export-under-way.json');

/**
 * Stands beside the note from before its export leaves until the person knows how it ended. It is on
 * the disk when this completes. Null removes it.
 */
export async function markExport(
  accountFolder: string,
  underWay: NotepadExport | null,
): Promise<void> {
  const mark = markIn(accountFolder);
  if (!underWay) {
    await rm(mark, { force: true });
    return;
  }
  await mkdir(accountFolder, { recursive: true });
  await writeStateFile(mark, JSON.stringify(underWay));
}

export async function readMarkedExport(accountFolder: string): Promise<NotepadExport | null> {
  const text = await ifMissing(readFile(markIn(accountFolder), 'utf8'), null);
  const found: unknown = text && JSON.parse(text);
  if (!isRecord(found)) return null;
  return { name: String(found.name), projectName: String(found.projectName) };
}
