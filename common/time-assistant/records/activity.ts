// In all these records times are milliseconds since the epoch, durations milliseconds, days local
// "YYYY-MM-DD".

export interface TimeRange {
  startTime: number;
  endTime: number;
}

export type ActivityCategory =
  | 'coding'
  | 'devops'
  | 'design'
  | 'writing'
  | 'research'
  | 'communication'
  | 'meeting'
  | 'planning'
  | 'productivity'
  | 'ai'
  | 'browsing'
  | 'other';

/** A stretch of one app and window title. */
export interface ActivitySession {
  id: string;
  startTime: number;
  endTime: number;
  duration: number;
  appName: string;
  appId: string;
  windowTitle: string;
  urlBucket: string | null;
  pid: number | null;
  date: string;
  accountUuid: string | null;
  rawEventIds: string[];
  contextKey: string;
  isTentative: boolean;
  /** 0 to 1. */
  significance: number;
  /** Set on the pieces of a session that was cut at midnight. */
  splitFromId: string | null;
  continuityId: string | null;
  crossesMidnight: boolean;
}

/** The recorded activity of a time range, for the description of a time log. */
export interface RangeActivity {
  available: boolean;
  sessions: Pick<
    ActivitySession,
    'id' | 'appName' | 'appId' | 'windowTitle' | 'urlBucket' | 'startTime' | 'endTime' | 'duration'
  >[];
}
