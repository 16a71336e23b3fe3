import type { ServiceId } from '../../service/ids';
import type { TimeRange } from './activity';
import type { LogTarget, SuggestedLog } from './suggestions';

/** The stored user edits of one suggestion: the sum of all edits, laid over each rebuild. */
export interface SuggestedLogState extends Partial<Omit<SuggestedLog, 'id' | 'accountUuid'>> {
  _id?: string;
  type?: 'suggestedLogState';
  id: string;
  accountUuid: string | null;
  loggedAt?: number | null;
  revertedAt?: number;
  discardedAt?: number | null;
  restoredAt?: number;
  editedAt?: number;
  createdAt?: number;
  userEditedTime?: boolean;
  mergedFromIds?: string[];
  mergedIntoId?: string | null;
  mergeUndo?: MergeUndo | null;
}

export type SuggestionChanges = Partial<Omit<SuggestedLogState, 'id' | 'accountUuid' | '_id'>>;

/** The time log that a suggestion became. */
export interface LoggedDetails extends Partial<LogTarget> {
  duration?: number;
  timeLogId: ServiceId | null;
  /**
   * The suggestion's time when the person began to write the log. What was recorded since is suggested
   * anew.
   */
  startTime?: number | null;
  endTime?: number | null;
}

/** The stored user edits of one calendar entry. */
export interface CalendarEventState extends Partial<LogTarget> {
  _id?: string;
  type?: 'calendarEventState';
  id: string;
  accountUuid: string | null;
  description?: string | null;
  editedDuration?: number | null;
  startTime?: number | null;
  /** The entry's own start when the person changed it. */
  originalStartTime?: number | null;
  billable?: boolean | null;
  status?: 'pending' | 'accepted' | 'discarded';
  editedAt?: number;
}

/** What a page changes about a calendar entry. The log that it became and its end aren't stored. */
export interface CalendarEventChanges extends Partial<
  Omit<CalendarEventState, 'id' | 'accountUuid' | '_id' | 'type' | 'status'>
> {
  status?: CalendarEventState['status'] | 'logged';
  timeLogId?: ServiceId | null;
  endTime?: number | null;
  duration?: number | null;
}

/** A span of a day that the user joined into one block. */
export interface ManualMergeRange extends TimeRange {
  createdAt: number;
}

/** What a merge replaced, kept so that it can be taken back. */
export interface MergeUndo extends TimeRange {
  date: string;
  partCount: number;
  states: { id: string; doc: Omit<SuggestedLogState, '_id' | 'accountUuid'> | null }[];
  mergeRanges: ManualMergeRange[];
  boundaries: number[];
  mergedAt: number;
}

export interface SuggestionSplit {
  firstId: string;
  secondId: string;
}

export interface WorkBlockSplit {
  splitTimestampMs: number;
  firstSuggestionId: string | null;
  secondSuggestionId: string | null;
}

export interface WorkBlockMerge {
  /** Null when the blocks had no suggestions. */
  primaryId: string | null;
  mergedIds: string[];
}

export interface MergeAroundLogged {
  merges: { blockIds: string[]; primaryId: string | null }[];
  /** How many runs of blocks could not be merged. */
  failed: number;
}

export interface Unmerge {
  date: string;
  partIds: string[];
}
