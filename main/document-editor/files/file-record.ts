import { isRecord } from '@common/values/is-record';

/** A file of the service as the document editor sees it. */
export interface FileRecord {
  fileId: string;
  name: string;
  originalName: string | null;
  /** The version that was asked for. */
  version: number | null;
  latestVersion: number | null;
  size: number;
  projectId: string | null;
  projectName: string | null;
  isLocked: boolean;
  lockedBy: string | null;
  lockedByName: string | null;
  lockedAt: string | null;
  /** Relative or whole; none for a file that is stored elsewhere. */
  downloadURL: string | null;
  uploadedById: string | null;
  uploadedByName: string | null;
  /** Null when the service didn't say. */
  canEdit: boolean | null;
  categoryId: string | null;
  description: string;
  status: string;
}

/** Who has locked the file, when that is somebody else than this user; null otherwise. */
export const otherLockHolder = (
  { isLocked, lockedBy, lockedByName }: FileRecord,
  userId: string,
): string | null => (isLocked && lockedBy !== userId ? (lockedByName ?? 'Someone else') : null);

/** The id that a field names, bare or as a record; 0 and "" name none. */
export function relationId(value: unknown): string | null {
  const id = isRecord(value) ? value.id : value;
  if (typeof id !== 'number' && typeof id !== 'string') return null;
  return id === '' || String(id) === '0' ? null : String(id);
}

/** Makes the record of a file in the service's answer, with what the answer includes. */
export function toFileRecord(file: unknown, included: unknown): FileRecord | null {
  if (!isRecord(file) || file.id == null) return null;
  const fileId = String(file.id);
  const parts = isRecord(included) ? included : {};
  const relation = (name: string): string | null =>
    relationId(file[name]) ?? relationId(file[`${name}Id`]);

  const version = numberOf(file.latestFileVersionNo) || null;
  const projectId = relation('project');
  const lockedBy = relationId(file.lockedBy) ?? relationId(file.lockedByUserId);
  const uploadedById = relationId(file.uploadedBy) ?? relationId(file.uploadedByUserId);
  const canEdit = findIncluded(parts.permissions, fileId)?.canEdit;
  const names = [file.displayName, file.originalName, file.filenameOnDisk].map(textOf);
  return {
    fileId,
    name: names.find(Boolean) ?? `file-${fileId}`,
    originalName: textOf(file.originalName),
    version,
    latestVersion: version,
    size: numberOf(file.size),
    projectId,
    projectName: textOf(findIncluded(parts.projects, projectId)?.name),
    isLocked: file.isLocked === true,
    lockedBy,
    lockedByName: nameOfUser(findIncluded(parts.users, lockedBy)),
    lockedAt: textOf(file.lockedAt),
    downloadURL: textOf(file.downloadURL),
    uploadedById,
    uploadedByName: nameOfUser(findIncluded(parts.users, uploadedById)),
    canEdit: typeof canEdit === 'boolean' ? canEdit : null,
    categoryId: relation('category'),
    description: textOf(file.description) ?? '',
    status: textOf(file.status) ?? 'active',
  };
}

/** The service includes records as a list, or by their id. */
function findIncluded(records: unknown, id: string | null): Record<string, unknown> | null {
  if (id === null) return null;
  const list: unknown[] = Array.isArray(records) ? records : [];
  const found = isRecord(records)
    ? records[id]
    : list.find((record) => isRecord(record) && String(record.id) === id);
  return isRecord(found) ? found : null;
}

function nameOfUser(user: Record<string, unknown> | null): string | null {
  const names = [textOf(user?.firstName), textOf(user?.lastName)];
  return names.filter(Boolean).join(' ').trim() || null;
}

const textOf = (value: unknown): string | null =>
  typeof value === 'string' && value !== '' ? value : null;

const numberOf = (value: unknown): number => Number(value) || 0;
