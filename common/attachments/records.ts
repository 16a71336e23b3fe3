/** A file that a page registered for upload. Its token answers only to that page. */
export interface RegisteredFile {
  token: string;
  name: string;
  size: number;
  type: string;
}

export type SkipReason =
  'unreadable' | 'folder' | 'not-a-file' | 'empty' | 'too-large' | 'pasted-too-large' | 'too-many';

export interface SkippedFile {
  name: string;
  reason: SkipReason;
  /** With the two "too large" reasons. */
  size?: number;
}

export interface RegisteredFiles {
  files: RegisteredFile[];
  skipped: SkippedFile[];
}

export interface PickedFiles extends RegisteredFiles {
  canceled?: true;
}

/** A pasted file: by its path, with its content, or with its size alone when it is too large. */
export type PastedItem =
  | { path: string }
  | { name: string; type: string; bytes: Uint8Array }
  | { name: string; type: string; size: number };

export interface UploadRequest {
  token: string;
  /** The presigned storage address. */
  url: string;
}

export type UploadErrorCode =
  | 'unknown-token'
  | 'busy'
  | 'refused-url'
  | 'cancelled'
  | 'changed'
  | 'unreadable'
  | 'timeout'
  | 'http'
  | 'network';

export type AttachmentUploadResult =
  | { ok: true; status: number }
  | { ok: false; code: UploadErrorCode; error: string; status?: number };

export interface UploadProgress {
  token: string;
  loaded: number;
  total: number;
}

/** A file of a new task or of one of its subtasks, from its choice to the end of its upload. */
export interface AttachmentItem {
  key: string;
  /** Key of the subtask; none for the task's own files. */
  owner: string | null;
  /** Of the registered file. */
  token: string;
  name: string;
  size: number;
  type: string;
  accountUuid: string;
  status: 'queued' | 'uploading' | 'done' | 'failed';
  /** Bytes sent so far. */
  loaded: number;
  /** Names the uploaded file in the request that creates the task. */
  ref: string | null;
  error: string;
}
