interface Progress {
  status: 'downloading' | 'uploading';
  /** 0 to 1; null while the whole isn't known. */
  share: number | null;
}

interface ScheduledUpload {
  timer: NodeJS.Timeout;
  since: number;
  dueAt: number;
}

/** What this run of the app knows of a file being edited. Nothing of it is stored. */
export interface EntryRun {
  progress: Progress | null;
  scheduledUpload: ScheduledUpload | null;
  /** Automatic ones since the last upload that worked, or the last new save. */
  retries: number;
  /** When the last upload began that carried a save of this run: the pace of later ones. */
  lastUploadStart: number | null;
  /** A save of this run waits for its upload. */
  hasLiveSave: boolean;
  /** Not looked at yet since the app started. */
  isCatchingUp: boolean;
  /** When the copy last changed in any way, as the system knew when its bytes were read. */
  seenChangeMs: number | null;
  /** The signature of a save that was taken up before its bytes were read. */
  recentSave: string | null;
  /** Something happened to the file while its queue ran. */
  needsLook: boolean;
  /**
   * Aborted while the person gives the file up: what is on its way is dropped, and no version may come
   * of it any more.
   */
  givingUp: AbortController;
  /** Whether its app holds it; null before it was first seen to. */
  inItsApp: 'open' | 'closed' | null;
}

export const newEntryRun = (): EntryRun => ({
  progress: null,
  scheduledUpload: null,
  retries: 0,
  lastUploadStart: null,
  hasLiveSave: false,
  isCatchingUp: false,
  seenChangeMs: null,
  recentSave: null,
  needsLook: false,
  givingUp: new AbortController(),
  inItsApp: null,
});
