import type { ServiceId } from '../service/ids';

/** What a log form hands to the time-logging calls and to the checks. */
export interface LogPayload {
  /** When set, the time goes to the task. */
  taskId?: ServiceId | null;
  /** Used only without a task. */
  projectId?: ServiceId | null;
  description: string;
  /** Whole minutes, more than 0. */
  minutes: number;
  /** Local "YYYY-MM-DD". */
  date: string;
  isBillable: boolean;
  /** Local "HH:mm", or empty. */
  startTime: string;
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

/** A time log on the service, as the already-logged check reads it. */
export interface ExistingTimelog {
  id: ServiceId;
  userId: ServiceId | null;
  taskId: ServiceId | null;
  projectId: ServiceId | null;
  date: string;
  /** Null without a start time. */
  startMs: number | null;
  minutes: number;
  description: string;
  /** Set on a match. */
  matchedBy?: 'overlap' | 'duration';
}

/** Decides that a new log repeats one on the service. */
export interface DuplicateCheckRules {
  minOverlapOfShorter: number;
  durationTolerancePercent: number;
  durationToleranceMinutes: number;
  checkTimeoutMs: number;
  pageSize: number;
}
