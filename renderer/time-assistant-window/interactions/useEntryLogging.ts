import type { CalendarEntry, CalendarLogAction } from '../calendar/records';
import { useCalendarLogging } from '../calendar/useCalendarLogging';
import type { SuggestedLogItem } from '../shared/records';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import type { TimelineEvents } from '../window/records';
import type { CalendarRuleGuesses } from './useCalendarRuleGuesses';
import type { TimeBlocks } from './useTimeBlocks';

interface EntryLoggingInputs extends CalendarRuleGuesses {
  /** Everything that the Calendar column shows. */
  entries: () => readonly CalendarEntry[];
  edits: CalendarEventEdits;
  timeBlocks: TimeBlocks;
  openLogDialog: (item: SuggestedLogItem) => void;
  onLogged: (...entry: TimelineEvents['calendar-entry-logged']) => void;
  onUncertain: (...update: TimelineEvents['time-block-changed']) => void;
}

export interface EntryLogging {
  logActionFor(entry: CalendarEntry): CalendarLogAction | null;
  loggingIds: ReadonlySet<string>;
  /** What the log control of the entry's card does. */
  logEntry(id: string): Promise<void>;
}

export function useEntryLogging(_inputs: EntryLoggingInputs): EntryLogging {
  const { loggingIds } = useCalendarLogging();
  return { logActionFor: () => null, loggingIds, logEntry: async () => {} };
}
