import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { SuggestedLogItem } from '../../shared/records';

/** A suggestion as the log dialog takes it. What the AI guessed is shown, but never logged unasked. */
export function suggestedLogItem(
  log: SuggestedLog,
  title: string,
  guess: ProjectGuess | null = null,
): SuggestedLogItem {
  const plainGuess = log.projectId || guess?.source === 'ai' ? null : guess;
  const target = log.projectId ? log : plainGuess;
  const { id, startTime, endTime, duration, category, guessSources = null } = log;
  return {
    type: 'suggested-log',
    id,
    title,
    description: log.description ?? '',
    startTime,
    endTime,
    duration,
    editedDuration: log.editedDuration ?? null,
    category,
    sessionIds: log.sessionIds ?? [],
    projectId: target?.projectId ?? null,
    projectName: target?.projectName ?? null,
    taskId: target?.taskId ?? null,
    taskName: target?.taskName ?? null,
    billable: log.billable ?? null,
    guessInfo: plainGuess && {
      confidenceLabel: plainGuess.confidenceLabel ?? 'Guess',
      reason: plainGuess.reason,
      sources: guessSources,
    },
    guessSources,
  };
}
