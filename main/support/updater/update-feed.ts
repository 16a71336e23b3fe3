import type { ReleaseNotes, UpdateProgress } from '@common/updates/records';

interface FeedEvents {
  checking(): void;
  available(update: { version: string; releaseDate?: string; releaseNotes?: ReleaseNotes }): void;
  notAvailable(version: string): void;
  progress(progress: UpdateProgress): void;
  cancelled(version: string): void;
  downloaded(update: {
    version: string;
    releaseNotes?: ReleaseNotes;
    downloadedFile?: string;
  }): void;
  error(error: Error | null): void;
}

export type FeedListeners = Readonly<FeedEvents>;

/** The feed's newest version; `isNewer` when the feed says so itself. */
export interface FeedAnswer {
  version?: string;
  isNewer?: boolean;
}

/** Where updates come from. What is downloaded has been checked before it is told of. */
export interface UpdateFeed {
  check(): Promise<FeedAnswer | null>;
  /** Ends with the download. What arrives after `cancel` is never installed. */
  download(): { finished: Promise<unknown>; cancel(): void };
  /** Only when the app has nothing left to do: it may be replaced at once. */
  quitAndInstall(): void;
}

export type OpenFeed = (options: {
  channel: string;
  listeners: FeedListeners;
}) => Promise<UpdateFeed>;
