import type { AccountRecord } from '@common/accounts/records';
import { AIError } from '@common/ai/errors';
import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAIWriting } from '@shared/ai/useAIWriting';
import { UserMessageError } from '@shared/ai/user-message-error';
import { apiClient } from '@shared/api/api-client';
import { shallowRef } from 'vue';
import type { SuggestedLogItem, TaskPick } from '../shared/records';
import { useDayAccount } from '../store/useDayAccount';
import {
  aiGuessFrom,
  buildSuggestTaskPrompt,
  parseSuggestTaskAnswer,
  type TaskCandidate,
} from './suggest-task-prompt';
import { loadTaskCandidates } from './task-candidates';
import { blockTitleLines, type ActivityWindow } from './window-titles';

export interface TaskGuessResult {
  /** Best first. */
  picks: TaskPick[];
  none: boolean;
  /** There was no task to choose from. */
  noCandidates?: boolean;
}

export type SuggestableItem = SuggestedLog | SuggestedLogItem;

interface SuggestTask {
  /** Whether the AI can be asked for the item's task. */
  canSuggest(item: SuggestableItem | null): boolean;
  suggestTask(item: SuggestableItem): Promise<TaskPick[]>;
  /** What the AI answered in this page. */
  resultFor(suggestionId: string): TaskGuessResult | null;
  aiGuessFor(suggestionId: string): ProjectGuess | null;
}

const MOST_RESULTS = 300;
const KEEP_CANDIDATES_MS = 600_000;

/** By account and suggestion, in the order in which they came. */
const taskGuessResults = shallowRef<ReadonlyMap<string, TaskGuessResult>>(new Map());
const candidateLoads = new Map<string, { at: number; tasks: Promise<TaskCandidate[]> }>();

const keyOf = ({ uuid }: AccountRecord, suggestionId: string): string => `${uuid}|${suggestionId}`;

function keep(key: string, result: TaskGuessResult): void {
  const results = new Map(taskGuessResults.value);
  results.delete(key);
  results.set(key, result);
  for (const oldest of results.keys()) {
    if (results.size <= MOST_RESULTS) break;
    results.delete(oldest);
  }
  taskGuessResults.value = results;
}

function candidatesOf(account: AccountRecord): Promise<TaskCandidate[]> {
  const { uuid } = account;
  const known = candidateLoads.get(uuid);
  if (known && Date.now() - known.at < KEEP_CANDIDATES_MS) return known.tasks;
  const load = { at: Date.now(), tasks: readCandidates(account) };
  candidateLoads.set(uuid, load);
  void load.tasks.then(({ length }) => {
    if (length === 0 && candidateLoads.get(uuid) === load) candidateLoads.delete(uuid);
  });
  return load.tasks;
}

async function readCandidates(record: AccountRecord): Promise<TaskCandidate[]> {
  const { installation, user } = record.account;
  if (!URL.canParse(installation.apiEndPoint)) return [];
  const client = apiClient.forAccount(record);
  return loadTaskCandidates({
    userId: user.id,
    read: async <Answer>(path: string, query: Record<string, string>) =>
      (await client.get<Answer>(path, query, null, false)).response,
  });
}

function windowsOf(item: SuggestableItem): readonly ActivityWindow[] {
  const ofGuess = 'guessInfo' in item ? item.guessInfo?.sources : null;
  return (item.guessSources ?? ofGuess)?.items ?? [];
}

/** Asks the site's AI which of the person's tasks a suggestion was for. */
export function useSuggestTask(): SuggestTask {
  const { aiAvailable, askAI } = useAIWriting();
  const accounts = useAccountStore();
  const dayAccount = useDayAccount();

  async function suggestTask(item: SuggestableItem): Promise<TaskPick[]> {
    const account = dayAccount.value;
    const titleLines = blockTitleLines(windowsOf(item));
    if (!account || !item.id || titleLines.length === 0) throw new AIError('failed');
    const candidates = await candidatesOf(account);
    if (accounts.currentAccount?.uuid !== account.uuid) throw new AIError('aborted');
    const request = buildSuggestTaskPrompt({ titleLines, candidates });
    const key = keyOf(account, item.id);
    if (!request) {
      keep(key, { picks: [], none: true, noCandidates: true });
      return [];
    }
    const answer = await askAI(request.prompt, { account });
    const { ok, picks } = parseSuggestTaskAnswer(answer, request.sent);
    if (!ok) {
      throw new UserMessageError("The AI didn't suggest anything usable. Pick a task yourself.");
    }
    keep(key, { picks, none: picks.length === 0 });
    return picks;
  }

  function resultFor(suggestionId: string): TaskGuessResult | null {
    const account = aiAvailable.value ? dayAccount.value : null;
    return (account && taskGuessResults.value.get(keyOf(account, suggestionId))) ?? null;
  }

  return {
    canSuggest: (item) =>
      Boolean(item?.id && dayAccount.value && blockTitleLines(windowsOf(item)).length > 0),
    suggestTask,
    resultFor,
    aiGuessFor: (suggestionId) => aiGuessFrom(resultFor(suggestionId)?.picks[0]),
  };
}
