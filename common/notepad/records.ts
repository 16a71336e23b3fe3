import type { ServiceId } from '../service/ids';

/** Names the account a note belongs to; none means the note without an account. */
export interface NoteOwner {
  accountName?: string | null;
}

export interface WrittenNote extends NoteOwner {
  content: string;
  /** Images of it are still being uploaded; they come with a later text. */
  lacksImages?: boolean;
}

export interface CursorPosition {
  from: number;
  to: number;
}

/** Where a note was exported to on the service. */
export interface NotepadLinkedResource {
  type: 'notebook' | 'file';
  id: ServiceId;
  projectId: number;
  projectName: string;
  /** Counts the exports. */
  version: number;
  name: string;
  lastExportedAt: string;
}

/** An export whose outcome the person doesn't know yet. */
export interface NotepadExport {
  name: string;
  projectName: string;
}

export interface NotepadArchiveEntry {
  /** Relative to the account's folder; handed back unchanged to open or delete the note. */
  path: string;
  /** "YYYY-MM-DD", or empty. */
  date: string;
  /** UTC, "YYYY-MM-DDTHH:MM:SS", or empty. */
  timestamp: string;
  preview: string;
}

export type NoteReadError =
  | { error: 'read-failed'; code: string | null }
  | { error: 'unreadable'; code: 'NUL_BYTES' | 'NOT_UTF8' };

export type NoteReadResult = { content: string } | { isNew: true } | NoteReadError;

/** As `NoteReadResult`, with empty content for a note that doesn't exist yet. */
export type NoteLoadResult = { content: string; isNew?: true } | NoteReadError;

export type NoteArchiveResult =
  | { success: true; archivePath: string }
  | { success: true; message: string }
  | { success: false; error: string };

export type NoteArchiveList =
  | { success: true; archives: NotepadArchiveEntry[] }
  | { success: false; archives: []; error: string };

export type ArchivedNote =
  | { success: true; content: string; linkedResource: NotepadLinkedResource | null }
  | { success: false; error: string };
