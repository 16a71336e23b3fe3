import { downloadAddress } from '../world/download-address';
import type { FileRecord, Installation } from '../world/records';

/** A file as of one version: its number stays the newest one, size and address are the version's. */
export function fileShape(installation: Installation, file: FileRecord, number?: number): object {
  const newest = file.versions.at(-1);
  const shown = file.versions.find((version) => version.number === number) ?? newest;
  return {
    id: file.id,
    displayName: file.name,
    originalName: file.name,
    filenameOnDisk: `${file.id}-${file.name.replace(/[^\w.-]+/g, '_')}`,
    latestFileVersionNo: newest?.number ?? 0,
    size: shown?.size ?? 0,
    projectId: file.projectId,
    project: { id: file.projectId, type: 'projects' },
    isLocked: file.lockedById !== undefined,
    lockedByUserId: file.lockedById ?? 0,
    lockedBy: file.lockedById ? { id: file.lockedById, type: 'users' } : null,
    lockedAt: file.lockedAt ?? null,
    ...(!file.isExternal &&
      shown && { downloadURL: downloadAddress(installation, file, shown.number) }),
    uploadedByUserId: shown?.uploadedById ?? 0,
    uploadedBy: shown ? { id: shown.uploadedById, type: 'users' } : null,
    uploadedAt: shown?.uploadedAt ?? null,
    categoryId: file.categoryId,
    category: file.categoryId ? { id: file.categoryId, type: 'fileCategories' } : null,
    description: file.description,
    status: file.status,
    updatedAt: file.updatedAt,
  };
}
