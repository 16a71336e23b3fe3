import { buildSuggestionPrompt } from '../ai/suggestion-summary';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { useDayAccount } from '../store/useDayAccount';
import type { DayViewInputs } from '../window/records';

/** What the AI is told of a suggestion: nothing while the day belongs to another account's site. */
export function useSuggestionPrompt(
  day: Readonly<DayViewInputs>,
): (suggestionId: string | null) => string | null {
  const store = useTimeAssistantStore();
  const dayAccount = useDayAccount();

  return (suggestionId) => {
    const log = day.suggestedLogs.find(({ id }) => id === suggestionId);
    if (!log || !dayAccount.value) return null;
    const workBlock = day.workBlocks.find(({ id }) => log.workBlockIds.includes(id)) ?? null;
    return buildSuggestionPrompt({
      workBlock,
      log,
      sessions: store.sessionsOf([...log.sessionIds, ...(workBlock?.sessionIds ?? [])]),
      appInfoMap: day.appInfoMap,
      fallbackTitle: log.description || 'Untitled',
    });
  };
}
