export interface ReleaseEntry {
  version: string;
  name: string;
  body: string;
  date: string;
  prerelease: boolean;
}

export type ReleaseNotes = string | { note?: string | null; body?: string | null }[] | null;

/** An offered update. */
export interface UpdateInfo {
  version: string;
  releaseDate?: string;
  releaseNotes?: ReleaseNotes;
  downloaded: boolean;
  /** The releases after the running version, up to the offered one. */
  history: ReleaseEntry[] | null;
}

/** The offer as the Update window asks for it. */
export type UpdateOffer = UpdateInfo & { hideChangelog: boolean };

export type UpdateFeedEvent =
  | { type: 'checking'; at: string }
  | {
      type: 'available' | 'not-available' | 'cancelled' | 'downloaded';
      at: string;
      version: string;
    }
  | { type: 'error'; at: string; message: string };

export interface UpdateState {
  channel: string;
  selfUpdating: boolean;
  managedBuild: boolean;
  lastEvent: UpdateFeedEvent | null;
  downloading: boolean;
  downloadedVersion: string | null;
  dismissedVersions: string[];
}

/** A managed build never updates itself. */
export interface ManagedRefusal {
  success: false;
  managed: true;
}

export type UpdateCheckResult =
  | { success: true; status: 'available'; version: string }
  | { success: true; status: 'up-to-date'; latestVersion: string }
  | { success: false; status: 'failed'; error: string }
  | (ManagedRefusal & { status: 'managed' });

export type UpdateDownloadResult =
  | { success: true }
  | { success: false; cancelled: true }
  | { success: false; error: string }
  | ManagedRefusal;

export type UpdateCancelResult =
  { success: true } | { success: false; error: string } | ManagedRefusal;

export interface UpdateProgress {
  percent: number;
  bytesPerSecond: number;
  transferred: number;
  total: number;
}
