import type { ServiceId } from '../service/ids';
import type { SelectedTask } from '../tasks/records';

export type TimerTaskStatus = 'completed' | 'deleted';
export type TimerSyncStatus = 'synced' | 'error';
export type TimerSyncField = 'description' | 'time';

/** A log that was sent. Whether the service has it nobody knows yet. */
export interface UnconfirmedLog {
  minutes: number;
  sentAt: number;
}

/** A timer as it is stored. */
export interface TimerRecord {
  /** Decimal digits. */
  _id: string;
  name: string;
  project: string;
  tasklist: string;
  task: string;
  projectId: ServiceId | null;
  tasklistId: ServiceId | null;
  taskId: ServiceId | null;
  company: string;
  /** Whole seconds. */
  time: number;
  /** ISO 8601; for a synced timer the service's start. */
  startedAt: string | null;
  description: string;
  estimateMins: number;
  taskStatus: TimerTaskStatus | null;
  /** The account that owns the timer. */
  uuid: string | null;
  isSynced: boolean;
  lumivaneTimerId: number | null;
  lastSyncedAt: string | null;
  syncStatus: TimerSyncStatus | null;
  /** Changed here, not yet sent to the service. */
  pendingSync: TimerSyncField[];
  /** When `time` was right, in milliseconds. Kept while a time waits for the service, which runs on. */
  countedAt?: number;
  /** Beside a `time` that waits: the seconds of it that the service hasn't counted, if that is known. */
  uncountedThere?: number;
  /** When the service said that the timer rests there since the run of `startedAt`. Null once it runs. */
  restedAt?: number | null;
  /** When it gave way here to another timer, or its time was logged, until the service knows of it. */
  pausedAt?: number | null;
  /** Beside `pausedAt`: the service had counted all of its time by itself. */
  isCountedThere?: boolean;
  /** Chosen here for a timer of the service, which has another one and can't be told. */
  hasOwnTask?: boolean;
  /** Of this timer's time. */
  unconfirmedLog?: UnconfirmedLog | null;
}

/** A timer in a page's store, with what is never stored. */
export interface LiveTimer extends TimerRecord {
  active: boolean;
  selected: boolean;
  /**
   * Beside `pausedAt`, the start of the service's run that gave way because the service told of another
   * start. Whoever made that one sees to the pause, too, and may have gone back to this timer since.
   */
  leftRun?: string | null;
}

export type TimerEdit = Pick<TimerRecord, '_id'> & Partial<TimerRecord>;
export type TimerQuery = Partial<Pick<TimerRecord, '_id' | 'uuid'>>;

/** The timer that the tray shows. */
export type TrayTimer = Pick<LiveTimer, '_id' | 'name' | 'active'>;

/** A timer as the service returns it. */
export interface ServiceTimer {
  id: ServiceId;
  taskId?: ServiceId | null;
  projectId?: ServiceId | null;
  description?: string | null;
  running: boolean;
  lastStartedAt?: string | null;
  /** Seconds counted before the current run. */
  duration: number;
  intervals?: { from: string }[];
  endDatetime?: string | null;
}

/** A live event of the service, without its item type: handlers are registered by type. */
export interface ServiceEvent {
  actionType: string;
  itemId: ServiceId;
  userId: ServiceId;
  extraInfo?: unknown;
  /** The socket whose action caused the change. */
  socketId?: string | null;
}

/** A live event on its way from the page with the socket to the other windows. */
export interface SocketRelayEvent {
  eventType: string;
  eventData: ServiceEvent;
  /** The hosting page's own socket: receivers ignore echoes of their own changes. */
  socketId: string | null;
  accountUuid?: string | null;
}

export interface SocketLogEntry {
  timestamp: string;
  type: string;
  data: unknown;
  userId: ServiceId | null;
}

export interface WebSocketState {
  isConnected: boolean;
  isAuthenticated: boolean;
  connectionError: string | null;
  currentUserId: ServiceId | null;
  messages?: SocketLogEntry[];
  filterByUserId?: boolean;
}

/** What the page with the live-update socket is told to do. */
export type SocketCommand = 'connect' | 'disconnect' | 'clearMessages' | 'reportMessages';

export type SystemAwayEvent =
  | { phase: 'start'; reason: 'suspend' | 'lock'; since: number }
  | { phase: 'end'; reason: 'resume' | 'unlock'; since: number };

export type TimerStartRequest =
  { accountUuid: string; taskId: string } | { accountUuid: string; projectId: string };

export type TimerStartStatus =
  | 'started'
  | 'exists'
  | 'wrong-account'
  | 'task-missing'
  | 'task-completed'
  | 'no-permission'
  | 'refused'
  | 'project-missing'
  | 'failed'
  | 'unavailable';

export interface TimerStartResult {
  status: TimerStartStatus;
  kind?: 'task' | 'project' | null;
  taskName?: string;
  projectName?: string;
  /** The timer was also started on the service. */
  synced?: boolean;
  /** The code of the blocking problem, or why the tab has no target. */
  reason?: string;
  accountUuid?: string | null;
  message?: string;
}

export type NotificationAction =
  'show-timer-window' | 'start-timer' | 'log-time' | 'show-idle-prompt' | 'open-task';

export interface NotificationRequest {
  title: string;
  body?: string;
  icon?: string;
  silent?: boolean;
  /** Runs when the notification is clicked. */
  action?: NotificationAction;
  actionPayload?: unknown;
  /** Shown on macOS only. */
  buttons?: { label: string; action: NotificationAction }[];
}

/** One day of the week against its target. */
export interface DayTarget {
  targetMinutes: number;
  unavailableMinutes: number;
  off: boolean;
  labels: string[];
  working: boolean;
}

/** Logged time against the targets, after time off. */
export interface TargetTotals {
  todayMinutes: number;
  weekMinutes: number;
  dailyTargetMinutes: number;
  weeklyTargetMinutes: number;
  normalDailyTargetMinutes: number;
  normalWeeklyTargetMinutes: number;
  dailyReductionMinutes: number;
  weeklyReductionMinutes: number;
  todayOff: boolean;
  todayUnavailableLabels: string[];
  /** By day key; null without time-off data. */
  dayTargets: Record<string, DayTarget> | null;
  unloggedMinutes: number;
  todayFraction: number;
  weekFraction: number;
}

/** One piece of time off on one day. */
export interface UnavailableEntry {
  id: string;
  eventId: ServiceId;
  isPublicHoliday: boolean;
  typeName: string | null;
  label: string | null;
  description: string | null;
  minutes: number;
  allDay: boolean;
  holidayEvent: boolean;
}

/** The time off of one day. */
export interface UnavailableDay {
  minutes: number;
  allDay: boolean;
  labels: string[];
}

/** What the Add Timer window is opened with. */
export interface AddTimerWindowData {
  accountUuid: string | null;
  existingTimers: Pick<TimerRecord, '_id' | 'taskId' | 'isSynced'>[];
  websocketAuthenticated: boolean;
}

/**
 * The service is asked to create a timer, which starts it. Into the list it comes with the answer, but it
 * was started when the person pressed.
 */
export interface TimerCreation {
  id: string;
  at: number;
  isUnderWay: boolean;
}

/** What the Add Timer window hands back. */
export type AddTimerWindowResult =
  | {
      timer: Partial<TimerRecord>;
      autoStart: boolean;
      startedOnLumivane: boolean;
      /** That brought the timer about. */
      creation?: TimerCreation;
    }
  | { existingTimerId: string };

export interface TimerProject {
  id: ServiceId;
  name: string;
  company?: { name: string } | null;
}

/** What the forms for a new timer fill in. */
export interface NewTimerForm {
  name: string;
  /** Seconds. */
  time: number;
  task?: SelectedTask | null;
  project?: TimerProject | null;
  description: string;
  autoStart: boolean;
  syncWithLumivane: boolean;
}
