export type EntryStatus = 'synced' | 'changed' | 'conflict' | 'error' | 'missing';
/** The working statuses are never stored. */
export type ShownEntryStatus = EntryStatus | 'downloading' | 'uploading';

export interface EntryError {
  message: string;
  retryable: boolean;
}

/** A newer version by someone else. */
export interface EntryConflict {
  latestVersion: number;
  uploadedByName: string | null;
}

/** An upload that may have made a new version without its having been confirmed. */
export interface PendingUpload {
  hash: string;
  fromVersion: number | null;
  startedAt: string;
  size: number;
}

/** What an entry becomes once its local copy has been replaced by a download. */
export type ArrivingCopy = Pick<
  DocumentEditorEntry,
  | 'name'
  | 'projectId'
  | 'projectName'
  | 'version'
  | 'latestVersion'
  | 'localPath'
  | 'baseHash'
  | 'seenHash'
  | 'mayBeCutShort'
  | 'contentType'
>;

/** One file being edited. */
export interface DocumentEditorEntry {
  id: string;
  accountUuid: string;
  installationId: string;
  userId: string;
  fileId: string;
  name: string;
  projectId: string | null;
  /** Lists of earlier versions of the app lack it. */
  projectName?: string | null;
  /** The version that the local copy is based on. */
  version: number | null;
  latestVersion: number | null;
  localPath: string;
  /** Digest of the bytes that the service holds as `version`. */
  baseHash: string;
  /** Digest of the local copy at the last look. */
  seenHash: string;
  /** "<size>:<modification time>" at the last look; never stored. */
  seenSignature?: string | null;
  /** What was seen then had been saved while the disk was full. */
  mayBeCutShort: boolean;
  status: EntryStatus;
  contentType: string | null;
  pendingUpload: PendingUpload | null;
  /** Set for the moment in which a download takes the copy's place: a crash leaves either of them. */
  arriving: ArrivingCopy | null;
  error: EntryError | null;
  conflict: EntryConflict | null;
  lockedByOtherName: string | null;
  lastUploadedAt: string | null;
  openedAt: string;
  updatedAt: string;
  /** When Done was last refused because the file looked open. */
  doneBlockedAt: number | null;
}

/** A file whose lock on the service still has to be released. */
export interface PendingUnlock {
  fileId: string;
  name: string;
  accountUuid: string;
  installationId: string;
  userId: string;
}

export interface DocumentEditorSettings {
  uploadMode: 'auto' | 'manual';
  uploadDelaySeconds: number;
  keepCopies: boolean;
  markDownloads: boolean;
  notifications: boolean;
  folder: string;
}

export interface DocumentEditorRow extends Pick<
  DocumentEditorEntry,
  | 'id'
  | 'accountUuid'
  | 'fileId'
  | 'name'
  | 'version'
  | 'localPath'
  | 'openedAt'
  | 'updatedAt'
  | 'latestVersion'
  | 'lastUploadedAt'
  | 'lockedByOtherName'
  | 'error'
  | 'conflict'
> {
  accountLabel: string;
  /** Only where another file has the same name. */
  projectName: string | null;
  extension: string;
  status: ShownEntryStatus;
  /** 0 to 1. */
  progress: number | null;
  uploadDueAt: number | null;
  uploadWaitFrom: number | null;
  /** The file's app has taken its lock file away, which it also does when a save fails. */
  letGoByItsApp: boolean;
  /** The file's app held it, and surely has let it go. */
  closedInItsApp: boolean;
}

export interface LockedFileCandidate {
  id: string;
  accountLabel: string;
  name: string;
  extension: string;
  projectName: string | null;
  lockedAt: string | null;
}

/** The open question of which locked file a link meant. */
export interface LockedFileChoice {
  requestId: string;
  kind: 'fresh' | 'older';
  title: string;
  message: string;
  showAccounts: boolean;
  candidates: LockedFileCandidate[];
}

/** The snapshot that the document editor's windows show. */
export interface DocumentEditorState {
  enabled: boolean;
  /** Empty while the document editor is off. */
  settings: Partial<DocumentEditorSettings & { folderIsDefault: boolean }>;
  protocol: { isDefault: boolean; supported: boolean };
  accountCount: number;
  /** The latest opened first. */
  entries: DocumentEditorRow[];
  problem: { title: string; message: string; at: number } | null;
  /** Links being resolved. */
  openings: { id: string; startedAt: number }[];
  choice: LockedFileChoice | null;
}

export type FolderChoice =
  | { success: true; folder: string }
  | { success: false; cancelled: true }
  | { success: false; error: string };

export interface UploadToastRow {
  id: string;
  kind: 'upload' | 'download' | 'find';
  name: string;
  phase: 'waiting' | 'uploading' | 'downloading' | 'working' | 'done';
  progress: number | null;
  version: number | null;
  dueAt: number | null;
  waitFrom: number | null;
}

export interface UploadToastMessage {
  rows: UploadToastRow[];
  /** Rows beyond the shown ones. */
  more: number;
}
