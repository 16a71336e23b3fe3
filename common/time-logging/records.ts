import type { LoggableProject, LoggableTask } from '../projects/records';
import type { ServiceId } from '../service/ids';

/** What time is logged on: the task when there is one, else the project. */
export interface TargetIds {
  taskId?: ServiceId | null;
  projectId?: ServiceId | null;
}

export interface LoggedTimeFields {
  description: string;
  /** Whole minutes, more than 0. */
  minutes: number;
  /** Local "YYYY-MM-DD". */
  date: string;
  isBillable: boolean;
  /** Local "HH:mm", or empty. */
  startTime: string;
}

/** What a log form hands to the time-logging calls and to the checks. */
export interface LogPayload extends TargetIds, LoggedTimeFields {}

/** What the already-logged check looks at. */
export type LogToCompare = TargetIds & Pick<LogPayload, 'minutes' | 'date' | 'startTime'>;

/** The time log that stands on the service now. */
export interface LoggedTime {
  timeLogId: ServiceId;
}

export type TargetProblemCode =
  | 'task-completed'
  | 'task-completed-refused'
  | 'task-missing'
  | 'project-archived'
  | 'project-completed'
  | 'project-missing'
  | 'project-time-off'
  | 'task-no-permission'
  | 'no-permission';

/** Why a task or project can't take time: "warn" only advises, "block" stops the log. */
export interface TargetProblem {
  code: TargetProblemCode;
  severity: 'warn' | 'block';
  title: string;
  message: string;
}

/** A task as the target check reads it. */
export interface TargetTask extends LoggableTask {
  id: ServiceId;
  status?: string | null;
  completed?: boolean;
  projectId?: ServiceId | null;
  project?: { id?: ServiceId } | null;
  tasklistId?: ServiceId | null;
  tasklist?: { id?: ServiceId } | null;
}

/** A project as the target check reads it. */
export interface TargetProject extends LoggableProject {
  id: ServiceId;
  subStatus?: string | null;
  isArchived?: boolean;
  archived?: boolean;
  deleted?: boolean;
  isCompleted?: boolean;
  completed?: boolean;
}

export interface TargetTasklist {
  id: ServiceId;
  projectId?: ServiceId | null;
  isBillable?: boolean | null;
}

/** A task with what decides whether the user may log time on it. */
export interface TaskPermissions {
  task: TargetTask;
  project: TargetProject | null;
  tasklist: TargetTasklist | null;
}

/** What the service said of some targets, by id as text. A part that it didn't answer is null. */
export interface TargetLookup {
  tasks: ReadonlyMap<string, TargetTask> | null;
  projects: ReadonlyMap<string, TargetProject> | null;
  taskPermissions: ReadonlyMap<string, TaskPermissions> | null;
  /** Reads that were sent. */
  asked: number;
  /** The first failure. */
  error?: unknown;
}

export interface TargetCheckResult {
  /** One entry a target, in their order. */
  problems: (TargetProblem | null)[];
  /** Null when nothing was asked. */
  lookup: TargetLookup | null;
  /** Whether the service said anything that tells. */
  checked: boolean;
}

/** A time log on the service, as the already-logged check reads it. */
export interface ExistingTimelog {
  id: ServiceId;
  userId: string | null;
  taskId: string | null;
  projectId: string | null;
  /** Local "YYYY-MM-DD". */
  date: string;
  /** Null without a start time. */
  startMs: number | null;
  minutes: number;
  description: string;
}

/** A time log that a new one seems to repeat. */
export interface MatchedTimelog extends ExistingTimelog {
  matchedBy: 'overlap' | 'duration';
}

export interface AlreadyLoggedResult {
  /** One entry a payload, in their order. */
  matches: (MatchedTimelog | null)[];
  /** The user's logs of those days, for `rematch`. Null when they weren't read. */
  timelogs: ExistingTimelog[] | null;
  userId: ServiceId | null;
  checked: boolean;
  /** Why the check gave up. */
  error?: unknown;
}
