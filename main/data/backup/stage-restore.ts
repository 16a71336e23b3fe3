import { existsSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join, relative, resolve } from 'node:path';

import { flushFile } from '@main/shared/files/flush';

import type { DocumentFields } from '../documents/document';
import { DocumentDatabase } from '../documents/document-database';
import { shardKeyFor, type NewRawEvent } from '../raw-events/raw-event';
import { RawEventStore } from '../raw-events/raw-event-store';
import type { BackupLog } from './backup-log';
import { isManagedPath, MANAGED_ENTRIES } from './managed-files';
import type { BackupPayload } from './payload';
import type { RestoreFolders } from './restore-folders';
import type { RestoreUnit } from './restore-swap';

/**
 * Lays out a backup's contents beside the live files, ready to take their place. They are on the
 * disk, not only on their way there, when this answers.
 */
export async function stageRestore(
  { documents, files }: BackupPayload,
  folders: RestoreFolders,
  log: BackupLog,
): Promise<{ units: RestoreUnit[]; rawEvents: number; files: number }> {
  const { data, dataStaging, user, userStaging } = folders;
  for (const folder of [dataStaging, userStaging]) {
    await mkdir(folder, { recursive: true, mode: 0o700 });
  }
  const isRawEvent = ({ type }: DocumentFields): boolean => type === 'rawEvent';
  const others = documents.filter((document) => !isRawEvent(document));
  await stageDatabase(join(dataStaging, 'timer.db'), others);
  const rawEvents: NewRawEvent[] = documents.filter(isRawEvent);
  await stageRawEvents(join(dataStaging, 'raw-events'), rawEvents);
  const stagedFiles = await stageFiles(userStaging, files, log);

  const unit = (root: string, staging: string, name: string): RestoreUnit => {
    const staged = join(staging, name);
    return { root, name, staged: existsSync(staged) ? staged : null };
  };
  const inData = ['timer.db', 'timer.db~', 'raw-events'];
  const inUser = [...MANAGED_ENTRIES, 'tab-state.json.bak', 'tab-state.json.tmp'];
  return {
    units: [
      ...inData.map((name) => unit(data, dataStaging, name)),
      ...inUser.map((name) => unit(user, userStaging, name)),
    ],
    rawEvents: rawEvents.length,
    files: stagedFiles,
  };
}

async function stageDatabase(path: string, documents: readonly DocumentFields[]): Promise<void> {
  const database = new DocumentDatabase(path);
  await database.open();
  await database.insert(documents);
  await flushFile(path);
}

async function stageRawEvents(path: string, events: readonly NewRawEvent[]): Promise<void> {
  await mkdir(path, { mode: 0o700 });
  const store = new RawEventStore(path);
  await store.insert(events);
  await store.flush([...new Set(events.map(shardKeyFor))]);
}

/** Answers how many files were written. */
async function stageFiles(
  folder: string,
  files: BackupPayload['files'],
  log: BackupLog,
): Promise<number> {
  let written = 0;
  for (const [name, base64] of Object.entries(files)) {
    const path = resolve(folder, name);
    if (!isManagedPath(relative(folder, path))) {
      const data = { relative: name };
      log('WARN', 'Skipped a backup entry outside what a restore manages', data);
      continue;
    }
    await mkdir(dirname(path), { recursive: true, mode: 0o700 });
    await writeFile(path, Buffer.from(base64, 'base64'), { flush: true });
    written += 1;
  }
  return written;
}
