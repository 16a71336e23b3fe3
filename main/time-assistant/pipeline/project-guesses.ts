import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { GuessMemoryEntry, ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { accountHostsOf } from '@common/time-assistant/guesses/account-hosts';
import { isGuessable } from '@common/time-assistant/guesses/choose-guess';
import { summariseSources } from '@common/time-assistant/guesses/guess-sources';
import {
  blockFeatures,
  guessFromHistory,
  memoryEntryFor,
} from '@common/time-assistant/guesses/history-guess';
import { guessFromTabVisits } from '@common/time-assistant/guesses/tab-guess';
import { guessFromTaskReferences } from '@common/time-assistant/guesses/task-references';
import { isLogged } from '@common/time-assistant/logged';
import { guessFromRules } from '@common/time-assistant/rules/rule-guesses';
import { prepareRules, type PreparedRules } from '@common/time-assistant/rules/prepared-rules';
import { getLocalDayBounds } from '@common/time/local-day';

import { limitedPatternTest } from '../guess/pattern-limit';
import type { PipelineData } from './pipeline-data';
import { sessionsByIds } from './sessions-by-id';

/**
 * Remembers what the day's suggestions with a project were done in, since later guesses build on it;
 * answers whether that is news.
 */
export function rememberProjects(
  { projectGuess }: Pick<PipelineData, 'projectGuess'>,
  { accountUuid = null, suggestedLogs, sessions }: DayTimeline,
): boolean {
  const sessionsOf = sessionsByIds(sessions);
  const entries = suggestedLogs.flatMap((suggestion): GuessMemoryEntry[] => {
    const target = suggestion.projectId ? suggestion : suggestion.loggedProject;
    if (!target?.projectId) return [];
    const { id: suggestionId } = suggestion;
    const entry = memoryEntryFor({
      accountUuid,
      suggestionId,
      sessions: sessionsOf(suggestion),
      target,
    });
    return entry ? [entry] : [];
  });
  return entries.length > 0 && projectGuess.remember(entries) > 0;
}

/** What all guesses of a day are made from. */
interface Known {
  accountUuid: string;
  accountHosts: string[];
  visits: ReturnType<PipelineData['projectGuess']['getVisits']>;
  memory: readonly GuessMemoryEntry[];
  rules: PreparedRules;
  ownAppIds: readonly string[];
  now: number;
}

/** The day's suggestions, those still open with their likely projects and where they came from. */
export async function withProjectGuesses(
  data: Pick<PipelineData, 'projectGuess' | 'guessRules' | 'getAccount'>,
  { date, suggestedLogs, sessions }: DayTimeline,
  { accountUuid, ownAppIds }: { accountUuid: string; ownAppIds: readonly string[] },
): Promise<SuggestedLog[]> {
  const isOpen = (suggestion: SuggestedLog): boolean =>
    !isLogged(suggestion) && suggestion.status !== 'discarded';
  if (!suggestedLogs.some(isOpen)) return suggestedLogs;

  const { dayStartTs, dayEndTs } = getLocalDayBounds(date);
  const rules = data.guessRules.getRules(accountUuid);
  const known: Known = {
    accountUuid,
    accountHosts: accountHostsOf(await data.getAccount({ uuid: accountUuid })),
    visits: data.projectGuess.getVisits(dayStartTs, dayEndTs),
    memory: data.projectGuess.getMemory(accountUuid),
    rules: prepareRules(rules, accountUuid, limitedPatternTest(rules, sessions)),
    ownAppIds,
    now: Date.now(),
  };
  const sessionsOf = sessionsByIds(sessions);
  return suggestedLogs.map((suggestion) =>
    isOpen(suggestion) ? guessFor(suggestion, sessionsOf(suggestion), known) : suggestion,
  );
}

function guessFor(
  suggestion: SuggestedLog,
  sessions: readonly ActivitySession[],
  known: Known,
): SuggestedLog {
  const guesses = isGuessable(suggestion) ? guessesFor(suggestion, sessions, known) : [];
  const titlesOf = (chosen: readonly ProjectGuess[]): string[] =>
    chosen.flatMap(({ matchedTitles }) => matchedTitles ?? []);
  const guessSources = summariseSources(
    sessions,
    titlesOf(guesses.filter(({ source }) => source !== 'rule')),
    titlesOf(guesses.filter(({ source }) => source === 'rule')),
  );
  if (guesses.length === 0) {
    return guessSources.items.length > 0 ? { ...suggestion, guessSources } : suggestion;
  }
  const projectGuesses = guesses.map(({ matchedTitles: _titles, ...guess }) => guess);
  return { ...suggestion, projectGuesses, guessSources };
}

function guessesFor(
  suggestion: SuggestedLog,
  sessions: readonly ActivitySession[],
  { memory, rules, ...known }: Known,
): ProjectGuess[] {
  const { accountUuid, now } = known;
  const features = blockFeatures(sessions);
  const excludeSuggestionId = suggestion.id;
  return [
    guessFromTabVisits({ suggestion, sessions, ...known }),
    ...guessFromTaskReferences({ sessions, accountHosts: known.accountHosts }),
    guessFromRules({ sessions, rules, accountUuid }),
    guessFromHistory({ features, memory, accountUuid, excludeSuggestionId, now }),
  ].filter((guess) => guess !== null);
}
