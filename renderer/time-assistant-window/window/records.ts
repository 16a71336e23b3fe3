import type { ServiceId } from '@common/service/ids';
import type { ActivitySession, TimeRange } from '@common/time-assistant/records/activity';
import type { AppInfo } from '@common/time-assistant/records/capture';
import type { TimelineGap } from '@common/time-assistant/records/day';
import type { SuggestionChanges } from '@common/time-assistant/records/edits';
import type { LogTarget, SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import type { TimelogChanges } from '@common/time-logging/timelog-edits';
import type { UnavailableEntry } from '@common/timers/records';
import type { CalendarEntry, CalendarType, JustLogged } from '../calendar/records';
import type { DayContext } from '../store/day-edits';

/** Whether the person's windows are being recorded. */
export type TrackingState = 'tracking' | 'paused' | 'off';

/** One of the person's time logs on the service. Times and lengths in milliseconds. */
export interface Timelog {
  id: ServiceId;
  description: string;
  minutes: number;
  startTime: number;
  endTime: number;
  duration: number;
  isBillable: boolean;
  isInvoiced: boolean;
  project: {
    id: ServiceId;
    name: string;
    status?: string;
    company?: { id: ServiceId; name: string } | null;
  } | null;
  task: { id: ServiceId; name: string } | null;
  tags: { id: ServiceId; name: string }[];
  createdAt: string | null;
  updatedAt: string | null;
}

/** The same as the canvas draws it. */
export interface DrawnTimelog extends Timelog {
  /** Of the calendar event that it is the log of. */
  calendarType?: CalendarType;
}

/**
 * A change or deletion of a time log of the account that the page is on: another one can have a log of
 * the same id. `uncertain`: the service didn't answer, so that only the next load tells.
 */
export type TimelogUpdate =
  | { id: ServiceId; changes: TimelogChanges; uncertain?: boolean; deleted?: false }
  | { id: ServiceId; deleted: true; uncertain?: boolean };

export type TimeBlockUpdate =
  | { eventId: string; logged: boolean; uncertain?: boolean; deleted?: boolean }
  | { created: true; uncertain?: boolean };

export interface LoggedItem {
  /** Whose day it was logged from, and which. */
  day: DayContext;
  suggestionId: string | null;
  timeLogId: ServiceId | null;
  isCalendarEvent: boolean;
  isBillable: boolean;
  loggedTo: LogTarget;
  /** The suggestion's time when the dialog opened: what was recorded since is suggested anew. */
  loggedSpan?: TimeRange;
}

export interface BulkLogResult {
  logged: number;
  failed: number;
}

/** The day as the window hands it to both of its views. Lists are replaced, never changed. */
export interface DayViewInputs {
  sessions: readonly ActivitySession[];
  workBlocks: readonly WorkBlock[];
  /** Those that were logged say what their time logs say. */
  suggestedLogs: readonly SuggestedLog[];
  /** Also of the days before and after. */
  calendarEvents: readonly CalendarEntry[];
  gaps: readonly TimelineGap[];
  timelogs: readonly Timelog[];
  /** By the app's name as it was recorded. */
  appInfoMap: Readonly<Record<string, AppInfo>>;
  /** "YYYY-MM-DD". */
  selectedDate: string;
  isToday: boolean;
  loading: boolean;
  trackingState: TrackingState;
}

export interface TimelineInputs extends DayViewInputs {
  timeBlocks: readonly CalendarEntry[];
  /** When the service was asked for what is shown, on the page's own clock. */
  timeBlocksAskedAt: number;
  timelogsAskedAt: number;
  /** Whether the account has time blocks. */
  timeBlocksAvailable: boolean;
  unavailableTimes: readonly UnavailableEntry[];
  /** None of the day's time logs are known yet: they are on their way. */
  timelogsLoading: boolean;
  /** The time logs, or the calendar events, couldn't be loaded. */
  timelogsError: boolean;
  calendarError: boolean;
}

/** What both views of the day tell the window. */
export interface DayViewEvents {
  logged: [item: LoggedItem];
  'bulk-log-done': [result: BulkLogResult];
  'ready-count-changed': [count: number];
  'discard-suggestion': [id: string];
  'restore-suggestion': [id: string];
}

export interface TimelineEvents extends DayViewEvents {
  'update-log': [update: { id: string; changes?: SuggestionChanges }];
  'timelog-updated': [update: TimelogUpdate];
  'calendar-entry-logged': [entry: { eventId: string; timelog: JustLogged }];
  'time-block-changed': [update: TimeBlockUpdate];
  'retry-timelogs': [];
  'retry-calendar': [];
}
