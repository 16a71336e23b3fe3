import type { ProjectGuess, SuggestedLog } from '@common/time-assistant/records';
import type { CalendarEntry } from '../calendar/records';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import type { CalendarRuleGuesses } from './useCalendarRuleGuesses';

interface SuggestionGuessInputs extends CalendarRuleGuesses {
  suggestions: () => readonly SuggestedLog[];
  calendarEvents: () => readonly CalendarEntry[];
  edits: CalendarEventEdits;
}

export interface SuggestionGuesses {
  /** The project that a suggestion without one most likely belongs to. */
  guessFor(suggestion: SuggestedLog): ProjectGuess | null;
}

export function useSuggestionGuesses(_inputs: SuggestionGuessInputs): SuggestionGuesses {
  return { guessFor: () => null };
}
