import type { AccountRecord } from '@common/accounts/records';
import { isIdSet } from '@common/service/ids';
import {
  guessFromCalendar,
  type GuessCalendarEntry,
} from '@common/time-assistant/guesses/calendar-guess';
import { chooseGuess, isGuessable } from '@common/time-assistant/guesses/choose-guess';
import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { computed, watch } from 'vue';
import { useSuggestTask } from '../ai/useSuggestTask';
import type { CalendarEntry } from '../calendar/records';
import { keepEqual } from '../store/keep-equal';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import { useDayAccount } from '../store/useDayAccount';
import { lookedUpGuess, lookupGuessTarget, needsLookUp } from './guess-targets';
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

export function useSuggestionGuesses({
  suggestions,
  calendarEvents,
  edits,
  ruleGuessFor,
}: SuggestionGuessInputs): SuggestionGuesses {
  const account = useDayAccount();
  const { aiGuessFor } = useSuggestTask();
  const open = computed(() => (account.value ? suggestions().filter(isGuessable) : []));

  watch(
    open,
    (guessable) => {
      const owner = account.value;
      if (!owner) return;
      for (const { projectGuesses = [] } of guessable) {
        for (const guess of projectGuesses) {
          if (needsLookUp(guess)) void lookupGuessTarget(owner, guess);
        }
      }
    },
    { immediate: true },
  );

  /** With the person's project or, where they chose none, that of a rule. */
  const meetings = computed(() =>
    calendarEvents().map((event): GuessCalendarEntry => {
      const edited = edits.getCalendarEventWithEdits(event);
      const hasTarget = isIdSet(edited.projectId) || isIdSet(edited.taskId);
      const guess = hasTarget ? null : ruleGuessFor(event);
      if (!guess) return edited;
      const { projectId, projectName, taskId, taskName } = guess;
      return { ...edited, projectId, projectName, taskId, taskName };
    }),
  );

  function guessOf(suggestion: SuggestedLog, owner: AccountRecord): ProjectGuess | null {
    const known = (suggestion.projectGuesses ?? []).map((guess) =>
      needsLookUp(guess) ? lookedUpGuess(owner, guess) : guess,
    );
    // The best one may still be on its way, and a guess that changes looks like a mistake.
    if (known.includes(undefined)) return null;
    const others = [
      guessFromCalendar({ suggestion, calendarEvents: meetings.value }),
      aiGuessFor(suggestion.id),
    ];
    return chooseGuess([...known, ...others].filter((guess) => guess != null));
  }

  const guesses = computed<ReadonlyMap<string, ProjectGuess | null>>((before) => {
    const owner = account.value;
    return new Map(
      open.value.map((suggestion) => {
        const { id } = suggestion;
        const guess = owner && guessOf(suggestion, owner);
        // Its card is drawn again only when it says something else.
        return [id, keepEqual(before?.get(id) ?? null, guess)];
      }),
    );
  });

  return { guessFor: ({ id }) => guesses.value.get(id) ?? null };
}
