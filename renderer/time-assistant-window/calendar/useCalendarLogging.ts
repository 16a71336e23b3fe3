import { reactive } from 'vue';
import type { CalendarEntry, CalendarLogAction, CalendarLogResult } from './records';

export interface CalendarLogging {
  /** The entries that are being logged. */
  loggingIds: ReadonlySet<string>;
  /**
   * Carries out a direct action, and tells the person what went wrong. `onWriteSent` comes just before
   * the first write on a time block.
   */
  logCalendarEntry(
    entry: CalendarEntry,
    action: CalendarLogAction,
    options?: { onWriteSent?: () => void },
  ): Promise<CalendarLogResult>;
}

export function useCalendarLogging(): CalendarLogging {
  return {
    loggingIds: reactive(new Set<string>()),
    logCalendarEntry: async () => ({ logged: false }),
  };
}
