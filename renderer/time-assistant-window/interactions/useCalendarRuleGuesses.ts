import type { ProjectGuess } from '@common/time-assistant/records';
import type { CalendarEntry } from '../calendar/records';

export interface CalendarRuleGuesses {
  /** The project that one of the person's rules names for a calendar event or time block. */
  ruleGuessFor(entry: Pick<CalendarEntry, 'id'>): ProjectGuess | null;
}

export function useCalendarRuleGuesses(
  _entries: () => readonly CalendarEntry[],
): CalendarRuleGuesses {
  return { ruleGuessFor: () => null };
}
