import type { TimelineGap } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { EditedCalendarEntry, ItemStatus } from '../calendar/records';

export type GridFilter = ItemStatus | 'all';
export type GridSort = 'time' | 'duration' | 'app' | 'project' | 'confidence';

interface Entry {
  /** Of the row: a calendar entry could have the id of a suggestion. */
  id: string;
  startTime: number;
  endTime: number;
  status: ItemStatus;
}

export interface GridLogEntry extends Entry {
  type: 'log';
  log: SuggestedLog;
}

export interface GridCalendarEntry extends Entry {
  type: 'calendar';
  /** With its time log and the person's edits laid over it. */
  event: EditedCalendarEntry;
}

/** A suggestion or a calendar entry, as a row of the grid. */
export type GridEntry = GridLogEntry | GridCalendarEntry;

export interface GridGap {
  id: string;
  type: 'gap';
  gap: TimelineGap;
  /** Most of it is logged time. */
  isLogged: boolean;
}

/** Shown to the person as Pending, Ready, Logged and Hidden. */
export type StatusCounts = Record<GridFilter, number>;
