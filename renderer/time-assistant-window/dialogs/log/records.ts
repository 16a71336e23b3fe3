import type { ServiceId } from '@common/service/ids';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { LogTarget, SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { ListedCalendarEntry } from '../../calendar/records';
import type { ChosenTask, RuleToOpen } from '../../shared/records';
import type { DayContext } from '../../store/day-edits';

/** What the log dialog has logged. */
export interface LoggedSuggestion extends LogTarget {
  /** Whose day the dialog was opened on, and which. */
  day: DayContext;
  /** Null for a drawn range. */
  suggestionId: string | null;
  timeLogId: ServiceId | null;
  minutes: number;
  isBillable: boolean;
  isCalendarEvent: boolean;
  /** It was logged on the calendar event itself. */
  linkedToEvent: boolean;
  /** The item's time when the dialog opened, whatever was logged of it. */
  span: TimeRange;
}

/** A calendar entry among suggestions. */
export interface CalendarItem extends ListedCalendarEntry {
  _isCalendarEvent: true;
}

/** A suggestion whose project may come from a rule. */
export interface SuggestionItem extends SuggestedLog {
  _isCalendarEvent?: false;
  _fromRule?: boolean;
}

/** What can be logged together with others. */
export type ReadyItem = SuggestionItem | CalendarItem;

/** What the edit dialog reads of a suggestion or a calendar entry. */
export interface EditableItem extends Partial<LogTarget> {
  id: string;
  description?: string | null;
  startTime: number;
  /** Before any edit. */
  originalStartTime?: number | null;
  duration: number;
  editedDuration?: number | null;
  billable?: boolean | null;
  _isCalendarEvent?: boolean;
}

/** What the edit dialog saved. Times and lengths in milliseconds. */
export interface SuggestionUpdates extends LogTarget {
  billable: boolean;
  description?: string;
  editedDuration?: number;
  startTime?: number;
  /** Of calendar entries: the start that was changed. */
  originalStartTime?: number;
  endTime?: number;
  duration?: number;
}

export interface SavedSuggestion {
  /** Whose day the dialog was opened on, and which. */
  day: DayContext;
  suggestionId: string;
  updates: SuggestionUpdates;
  ruleToOpen: RuleToOpen | null;
}

/** The project that was picked for one or more items; all null when it is cleared. */
export interface ProjectAssignment extends LogTarget {
  billable: boolean | null;
}

export type InitialTask = Pick<ChosenTask, 'id' | 'name' | 'projectId'>;
