import type { LogProblem } from '@common/projects/logging-problem';
import type { ServiceId } from '@common/service/ids';
import type { LogTarget } from '@common/time-assistant/records/suggestions';

export type CalendarType = 'google' | 'outlook' | 'blocked_time';

/** A project or task as answers name it; tasks of older answers have `content` for a name. */
export interface NamedRecord {
  id: ServiceId;
  name?: string | null;
  content?: string | null;
}

/** When an event starts or ends. */
export interface EventEdge {
  /** With an offset, else as the clocks of `timeZone` show it. */
  dateTime?: string | null;
  /** "YYYY-MM-DD". */
  date?: string | null;
  timeZone?: string | null;
}

/** What the page reads of an event as the service sent it. */
export interface ServiceCalendarEvent {
  start?: EventEdge | null;
  end?: EventEdge | null;
  projectId?: ServiceId | null;
  project?: NamedRecord | null;
  taskId?: ServiceId | null;
  task?: NamedRecord | null;
  recurringEventId?: ServiceId | null;
  location?: string | null;
  videoCallLink?: string | null;
}

export interface CalendarGuest {
  /** Null for people that the service doesn't know. */
  id: ServiceId | null;
  fullName: string;
  avatarUrl: string;
  /** "accepted", "declined", "tentative" or empty. */
  status: string;
  isOrganizer: boolean;
}

/** The time log that an entry became. */
export interface EntryTimelog {
  /** Null until the service has told it. */
  id: ServiceId | null;
  minutes: number;
  isBillable: boolean;
  description: string;
  /** A day "YYYY-MM-DD" or an instant. */
  timeLogged: string | null;
  project: NamedRecord | null;
  task: NamedRecord | null;
}

/** The work that a time block is set aside for. */
export interface TimeBlockInfo {
  projectId: number;
  projectName: string;
  companyName: string;
  taskId: number | null;
  taskName: string;
  taskCompleted: boolean;
  isBillable: boolean;
  /** Why no time can be logged on it. */
  logBlock: LogProblem | null;
  /** The same as a sentence; empty when it takes time. */
  logBlockReason: string;
  timelog: { id: ServiceId } | null;
  invoiced: boolean;
}

/**
 * A calendar event or time block. Replaced when it changes, never edited in place. Times are
 * milliseconds since the epoch.
 */
export interface CalendarEntry {
  id: string;
  title: string;
  /** May hold markup. */
  description: string;
  startTime: number;
  endTime: number;
  /** What it is worth as work: of a day's length and more, a working day. */
  duration: number;
  allDay: boolean;
  /** All-day, or a day long and more. */
  inAllDayStrip: boolean;
  /** The service's own, such as "confirmed". */
  status: string;
  /** "default", "ai", "outOfOffice" or empty. */
  type: string;
  calendarType: CalendarType;
  calendarId: ServiceId | null;
  isTimeBlock: boolean;
  timeBlock: TimeBlockInfo | null;
  guests: CalendarGuest[];
  organizer: { id?: ServiceId | null } | null;
  timelog: EntryTimelog | null;
  rawEvent: ServiceCalendarEvent;
  /** Time blocks only: it starts on a day whose timesheet is approved. */
  isDayApproved?: boolean;
  /** Time blocks only: it can't be logged, moved or deleted any more. */
  disabled?: boolean;
  /** What a create dialog is about to make. */
  isDraft?: boolean;
}

/** How far an item of the day has come: to be decided, ready to log, logged, hidden. */
export type ItemStatus = 'pending' | 'accepted' | 'logged' | 'discarded';

/** What the person changed about a calendar entry. */
export interface CalendarEdits extends Partial<LogTarget> {
  billable?: boolean | null;
  editedDuration?: number | null;
  startTime?: number | null;
  /** The entry's own start when its start was changed. */
  originalStartTime?: number | null;
  description?: string | null;
  status?: ItemStatus;
  timeLogId?: ServiceId | null;
}

/** An entry with its time log, then the person's edits, laid over it. */
export type EditedCalendarEntry = Omit<CalendarEntry, 'description' | 'status'> &
  Omit<CalendarEdits, 'status'> & {
    status: string;
    /** What the person wrote about it; the description may be the invitation's. */
    writtenText?: string;
  };

/** The same in a list of things to log. */
export interface ListedCalendarEntry extends EditedCalendarEntry {
  status: ItemStatus;
  /** Project and task come from a rule, not from the person. */
  _fromRule?: boolean;
}

export interface CalendarLogTarget {
  projectId: number | null;
  projectName: string;
  taskId: number | null;
  taskName: string;
  /** Null: as the default says. */
  billable: boolean | null;
  /** The rule that chose it. */
  ruleName?: string;
}

/** What the log control of an entry does. */
export type CalendarLogAction =
  | {
      kind: 'direct';
      /** "Log 45m to Website › Design". */
      label: string;
      target: CalendarLogTarget;
      durationMs: number;
      /** Events only: a time block logs its own length. */
      minutes?: number;
      description?: string;
      /** The task of a rule, which the time block is given before it is logged. */
      fillTask?: { taskId: number; taskName: string };
    }
  | { kind: 'dialog'; label: string; durationMs: number }
  | { kind: 'logged' }
  | {
      kind: 'unavailable';
      /** For the person; may be empty. */ reason: string;
      approvedDay?: true;
    };

export interface FilledTask {
  accountUuid: string;
  taskId: number;
  taskName: string;
  isBillable: boolean;
}

/** A time log as the page remembers it until the service reports it. */
export type JustLogged = Pick<EntryTimelog, 'id' | 'minutes' | 'project' | 'task'> &
  Partial<EntryTimelog>;

export interface CalendarLogResult {
  logged: boolean;
  /** Null also when the account changed meanwhile. */
  timelog?: JustLogged | null;
  /** The entry may have changed on the service. */
  reload?: boolean;
  /** A person has to look at it first. */
  openDialog?: boolean;
  /** Also when the log itself failed afterwards. */
  filledTask?: FilledTask;
}
