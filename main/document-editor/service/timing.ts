import {
  ACTIVITY_DELAY_MS,
  DEFAULT_STABILITY_MS,
  MISSING_GRACE_MS,
} from '../files/file-change-watcher';

/** How long the editor waits for apps, disks and the service. */
export interface EditorTiming {
  /** How long a file must rest before it counts as saved. */
  stabilityMs: number;
  missingGraceMs: number;
  /** How long a file's folder must rest before its app's lock files are looked for. */
  activityDelayMs: number;
  /** Between two looks at a file that its app keeps busy. */
  busyPauseMs: number;
  /** Between two looks at who has a file open. */
  holdPauseMs: number;
  /** Between two looks for a version that the service was asked for and never told of. */
  answerPauseMs: number;
  /** For so long such a version may still come. */
  answerLimitMs: number;
  /** Nobody reads a sentence faster: an answer before that wasn't given to it. */
  readingMs: number;
  /** Before each automatic retry of an upload; there are as many. */
  retryMs: readonly number[];
}

const RETRY_INTERVAL_MS = 600_000;
/** A day without a network must not leave a save here that nobody thinks of any more. */
const RETRIES_OF_A_DAY = 144;

export const EDITOR_TIMING: EditorTiming = {
  stabilityMs: DEFAULT_STABILITY_MS,
  missingGraceMs: MISSING_GRACE_MS,
  activityDelayMs: ACTIVITY_DELAY_MS,
  busyPauseMs: 2000,
  holdPauseMs: 10_000,
  answerPauseMs: 5000,
  answerLimitMs: 300_000,
  readingMs: 2000,
  retryMs: [30_000, 120_000, ...Array<number>(RETRIES_OF_A_DAY).fill(RETRY_INTERVAL_MS)],
};

export const BUSY_TRIES = 15;
