import type {
  DocumentEditorEntry,
  EntryStatus,
  PendingUnlock,
} from '@common/document-editor/records';
import { isRecord } from '@common/values/is-record';

import { newEntry } from './new-entry';

type Fits = (value: unknown) => boolean;

const isText: Fits = (value) => typeof value === 'string';
const isNumber: Fits = (value) => Number.isFinite(value);
const isTime: Fits = (value) => typeof value === 'string' && !Number.isNaN(Date.parse(value));
const orNone =
  (fits: Fits): Fits =>
  (value) =>
    value === null || fits(value);
const recordOf =
  (fields: Record<string, Fits>): Fits =>
  (value) =>
    isRecord(value) && Object.entries(fields).every(([name, fits]) => fits(value[name]));

/** What each field of an entry may hold; the others are read for themselves. */
const FIELDS: Record<
  Exclude<
    keyof DocumentEditorEntry,
    keyof PendingUnlock | 'id' | 'localPath' | 'status' | 'seenSignature'
  >,
  Fits
> = {
  projectId: orNone(isText),
  projectName: orNone(isText),
  version: orNone(isNumber),
  latestVersion: orNone(isNumber),
  baseHash: isText,
  seenHash: isText,
  mayBeCutShort: (value) => typeof value === 'boolean',
  contentType: orNone(isText),
  pendingUpload: orNone(
    recordOf({
      hash: isText,
      fromVersion: orNone(isNumber),
      startedAt: isText,
      size: isNumber,
    }),
  ),
  arriving: orNone(recordOf({ name: isText, localPath: isText, baseHash: isText })),
  error: orNone(recordOf({ message: isText })),
  conflict: orNone(recordOf({ latestVersion: isNumber })),
  lockedByOtherName: orNone(isText),
  lastUploadedAt: orNone(isTime),
  openedAt: isTime,
  updatedAt: isTime,
  doneBlockedAt: orNone(isNumber),
};

const STATUSES: readonly unknown[] = [
  'synced',
  'changed',
  'conflict',
  'error',
  'missing',
] satisfies EntryStatus[];

/** One that never had its copy is dropped. A field that lacks or holds something else is as in a new entry. */
export function readEntry(stored: Record<string, unknown>): DocumentEditorEntry[] {
  const { id, localPath, status } = stored;
  const [names] = readPendingUnlock(stored);
  if (!id || !localPath || !names) return [];
  const fitting = Object.entries(FIELDS).flatMap(([name, fits]) =>
    fits(stored[name]) ? [[name, stored[name]] as const] : [],
  );
  return [
    {
      ...newEntry(String(id)),
      ...names,
      ...(Object.fromEntries(fitting) as Partial<DocumentEditorEntry>),
      localPath: String(localPath),
      status: STATUSES.includes(status) ? (status as EntryStatus) : 'changed',
    },
  ];
}

export function readPendingUnlock(stored: Record<string, unknown>): PendingUnlock[] {
  if (!stored.fileId) return [];
  const { fileId, name, accountUuid, installationId, userId } = stored;
  const text = (value: unknown): string => String(value ?? '');
  return [
    {
      fileId: text(fileId),
      name: text(name),
      accountUuid: text(accountUuid),
      installationId: text(installationId),
      userId: text(userId),
    },
  ];
}
