import type { ActivitySession, TimeRange } from './activity';
import type { SuggestedLog } from './suggestions';
import type { WorkBlock } from './work-blocks';

export interface AppSummaryEntry {
  appName: string;
  appId: string;
  duration: number;
  sessionCount: number;
}

export interface TimelineGap extends TimeRange {
  duration: number;
  reason: 'no_data';
}

/** Everything shown for one day. */
export interface DayTimeline {
  date: string;
  accountUuid?: string | null;
  sessions: ActivitySession[];
  workBlocks: WorkBlock[];
  suggestedLogs: SuggestedLog[];
  /** Longest first. */
  appSummary: AppSummaryEntry[];
  totalTrackedMs: number;
  totalWorkBlockMs: number;
  gaps: TimelineGap[];
}

/** A past day with suggestions neither logged nor hidden. */
export interface DayToReview {
  date: string;
  count: number;
  durationMs: number;
}

/** What deleting a day removes. */
export interface DayDeletionPreview {
  date: string;
  events: number;
  otherAccountEvents: number;
  suggestions: number;
  loggedKept: number;
}

export interface DayDeletion extends DayDeletionPreview {
  visits: number;
}
