import type { DocumentEditorRow, DocumentEditorState } from '@common/document-editor/records';

/** For tests: a file that is up to date, or what a test makes of it. */
export const editedFile = (more: Partial<DocumentEditorRow> = {}): DocumentEditorRow => ({
  id: 'plan',
  accountUuid: 'a',
  fileId: '7',
  name: 'Plan.docx',
  extension: 'docx',
  version: 3,
  latestVersion: 3,
  localPath: '/documents/Plan.docx',
  openedAt: '2026-05-12T08:00:00.000Z',
  updatedAt: '2026-05-12T08:00:00.000Z',
  lastUploadedAt: null,
  lockedByOtherName: null,
  error: null,
  conflict: null,
  accountLabel: 'Acme Studio',
  projectName: null,
  status: 'synced',
  progress: null,
  uploadDueAt: null,
  uploadWaitFrom: null,
  letGoByItsApp: false,
  closedInItsApp: false,
  ...more,
});

export const editorState = (more: Partial<DocumentEditorState> = {}): DocumentEditorState => ({
  enabled: true,
  settings: { folder: '/documents', folderIsDefault: true },
  protocol: { isDefault: true, supported: true },
  accountCount: 1,
  entries: [],
  problem: null,
  openings: [],
  choice: null,
  ...more,
});
