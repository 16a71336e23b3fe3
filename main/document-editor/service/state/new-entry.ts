import type { DocumentEditorEntry } from '@common/document-editor/records';

/** An entry whose download has yet to begin. */
export function newEntry(id: string): DocumentEditorEntry {
  const now = new Date().toISOString();
  return {
    id,
    accountUuid: '',
    installationId: '',
    userId: '',
    fileId: '',
    name: '',
    projectId: null,
    version: null,
    latestVersion: null,
    localPath: '',
    baseHash: '',
    seenHash: '',
    seenSignature: null,
    mayBeCutShort: false,
    status: 'synced',
    contentType: null,
    pendingUpload: null,
    arriving: null,
    error: null,
    conflict: null,
    lockedByOtherName: null,
    lastUploadedAt: null,
    openedAt: now,
    updatedAt: now,
    doneBlockedAt: null,
  };
}
