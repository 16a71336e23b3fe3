import type { ServiceId } from '../service/ids';

// Times are milliseconds since the epoch, durations milliseconds, days local "YYYY-MM-DD".

export type RawEventType =
  | 'app_change'
  | 'title_change'
  | 'heartbeat'
  | 'idle_start'
  | 'idle_end'
  | 'lock'
  | 'unlock'
  | 'sleep'
  | 'wake'
  | 'tracking_start'
  | 'tracking_stop';

/** One recorded event. */
export interface RawEvent {
  id: string;
  ts: number;
  eventType: RawEventType;
  appName: string;
  appId: string;
  windowTitle: string;
  /** Never stored: an address only decides the privacy test. Older events may hold one. */
  url: string | null;
  pid: number | null;
  processPath: string | null;
  accountUuid: string | null;
  date: string;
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

export interface ActivityLabel {
  title: string;
  source: 'ticket' | 'project' | 'keyword' | 'app_category' | 'fallback';
  ticketId?: string | null;
  projectName?: string | null;
}

export type Confidence = 'high' | 'medium' | 'low';
export type BackgroundType = 'meeting' | 'ai';

/** A meeting or AI app that keeps coming back while other apps are in front. */
export interface BackgroundSpan {
  type: BackgroundType;
  appName: string;
  appId: string;
  startTime: number;
  endTime: number;
  duration: number;
  sessionCount: number;
  activeTime: number;
}

export interface AppBreakdownEntry {
  appName: string;
  appId: string;
  duration: number;
  durationLabel: string;
  inferredDuration?: number;
  inferredLabel?: string;
  backgroundType?: BackgroundType;
}

export interface Interruption {
  appName: string;
  duration: number;
  windowTitle: string;
}

/** A run of sessions that belong to one piece of work. */
export interface WorkBlock {
  id: string;
  startTime: number;
  endTime: number;
  duration: number;
  date: string;
  accountUuid: string | null;
  category: ActivityCategory;
  label: ActivityLabel;
  confidence: Confidence;
  /** 0 to 1. */
  confidenceScore: number;
  sessionIds: string[];
  rawEventIds: string[];
  appBreakdown: AppBreakdownEntry[];
  interruptions: Interruption[];
  evidenceSummary: string;
  meetingSpan: BackgroundSpan | null;
  backgroundSpans: BackgroundSpan[];
  continuityId: string | null;
  crossesMidnight: boolean;
}

/** "accepted" and "edited" are ready to log, "discarded" is shown as hidden. */
export type SuggestionStatus = 'pending' | 'accepted' | 'edited' | 'logged' | 'discarded';

/** The project and task that time goes to. */
export interface LogTarget {
  projectId: ServiceId | null;
  projectName: string | null;
  taskId: ServiceId | null;
  taskName: string | null;
}

export type GuessSource = 'link' | 'rule' | 'tab' | 'calendar' | 'branch' | 'history' | 'ai';

/** A proposed project or task, with a reason the user can read. */
export interface ProjectGuess {
  source: GuessSource;
  projectId: string | null;
  taskId: string | null;
  reason: string;
  projectName?: string | null;
  taskName?: string | null;
  ms?: number;
  ruleId?: string | null;
  ruleName?: string;
  pageTitle?: string | null;
  score?: number;
  matchedTitles?: string[];
  /** Set on the guess that was chosen. */
  confidence?: string;
  confidenceLabel?: string;
}

/** Where a suggestion's activity came from. */
export interface GuessSources {
  items: {
    appName: string;
    windowTitle: string;
    urlBucket: string | null;
    ms: number;
    matched: boolean;
    ruleMatched: boolean;
  }[];
  more: number;
}

/** A proposed time log. */
export interface SuggestedLog extends LogTarget {
  id: string;
  description: string;
  startTime: number;
  endTime: number;
  duration: number;
  /** The user's own length. */
  editedDuration: number | null;
  date: string;
  accountUuid: string | null;
  category: ActivityCategory;
  confidence: Confidence;
  confidenceScore: number;
  appBreakdown: AppBreakdownEntry[];
  workBlockIds: string[];
  sessionIds: string[];
  rawEventIds: string[];
  status: SuggestionStatus;
  billable?: boolean | null;
  /** The service's time log that it became. */
  timeLogId: ServiceId | null;
  loggedProject?: LogTarget | null;
  originalStartTime?: number | null;
  originalEndTime?: number | null;
  mergedPartCount?: number;
  /** Made by a split: it has no block of its own. */
  manualSuggestion?: boolean;
  splitFromId?: string | null;
  label?: string | null;
  ticketId?: string | null;
  backgroundSpans?: BackgroundSpan[];
  /** An edited state that no rebuilt suggestion took up. */
  surfacedOrphan?: boolean;
  /** The id that its edits are stored under, when it had another one then. */
  storedAs?: string;
  projectGuesses?: ProjectGuess[];
  guessSources?: GuessSources | null;
}

export interface TimeRange {
  startTime: number;
  endTime: number;
}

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

/** The stored user edits of one calendar entry. */
export interface CalendarEventState extends Partial<LogTarget> {
  _id?: string;
  type?: 'calendarEventState';
  id: string;
  accountUuid: string | null;
  description?: string | null;
  editedDuration?: number | null;
  startTime?: number | null;
  billable?: boolean | null;
  status?: 'pending' | 'accepted' | 'discarded';
  editedAt?: number;
}

/** Where the user cut a day's blocks. */
export interface ManualBlockBoundaries {
  _id?: string;
  type?: 'manualBlockBoundaries';
  date: string;
  accountUuid: string | null;
  timestamps: number[];
}

/** Spans of a day that the user joined into one block. */
export interface ManualBlockMerges {
  _id?: string;
  type?: 'manualBlockMerges';
  date: string;
  accountUuid: string | null;
  ranges: ManualMergeRange[];
}

export interface TimelineGap extends TimeRange {
  duration: number;
  reason: 'no_data';
}

export interface AppSummaryEntry {
  appName: string;
  appId: string;
  duration: number;
  sessionCount: number;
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

export type RuleField = 'any' | 'title' | 'app' | 'site' | 'calendar';
export type RuleMatchType = 'contains' | 'containsAny' | 'regex';

/** Fills in project and task; of an account's rules the first match wins. */
export interface GuessRule {
  /** Null until the rule is stored. */
  id: string | null;
  accountUuid: string;
  name: string;
  enabled: boolean;
  field: RuleField;
  matchType: RuleMatchType;
  /** For "containsAny" one word a line. */
  pattern: string;
  target: {
    projectId: string | null;
    projectName: string | null;
    taskId: string | null;
    taskName: string | null;
  };
  /** No days mean every day, empty times any time. */
  schedule: { days: number[]; from: string; to: string };
  createdAt: number | null;
  updatedAt: number | null;
}

export interface RulePreview {
  matches: number;
  wins: number;
  error: string | null;
  /** The rule ran out of its time budget. */
  slow: boolean;
  calendar: boolean;
}

/** A page of the service that was in front in the app's own tabs; `ts` alone ends the one before. */
export interface TabVisit {
  ts: number;
  accountUuid?: string;
  host?: string;
  taskId?: string | null;
  projectId?: string | null;
  title?: string | null;
}

/** What marks a piece of work: an app, a site or a window title, with its share of the time. */
export interface WorkFeature {
  key: string;
  weight: number;
  label: string;
}

/** An earlier suggestion that got a project. */
export interface GuessMemoryEntry {
  accountUuid: string;
  suggestionId: string;
  keys: WorkFeature[];
  projectId: string;
  projectName: string | null;
  taskId: string | null;
  taskName: string | null;
  at: number;
}

export interface AppInfo {
  /** A small image as a data URL. */
  icon: string | null;
  /** "#rrggbb". */
  dominantColor: string | null;
}

export interface TimeAssistantStatus {
  isRunning: boolean;
  isPaused: boolean;
  pausedUntil?: number | null;
  currentApp: string | null;
  needsScreenRecordingPermission?: boolean;
}

export interface ScreenPermission {
  granted: boolean;
  prompted: boolean;
}

export interface RecentApp {
  appName: string;
  exeName: string | null;
  lastSeen: number;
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

/** The recorded activity of a time range, for the description of a time log. */
export interface RangeActivity {
  available: boolean;
  sessions: Pick<
    ActivitySession,
    'id' | 'appName' | 'appId' | 'windowTitle' | 'urlBucket' | 'startTime' | 'endTime' | 'duration'
  >[];
}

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

export type SuggestionChanges = Partial<Omit<SuggestedLogState, 'id' | 'accountUuid' | '_id'>>;

/** What a page changes about a calendar entry. The log that it became and its end aren't stored. */
export interface CalendarEventChanges extends Partial<
  Omit<CalendarEventState, 'id' | 'accountUuid' | '_id' | 'type' | 'status'>
> {
  status?: CalendarEventState['status'] | 'logged';
  timeLogId?: ServiceId | null;
  endTime?: number | null;
  duration?: number | null;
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
