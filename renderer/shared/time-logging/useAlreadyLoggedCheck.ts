import { isIdSet, type ServiceId } from '@common/service/ids';
import { describeExistingTimelog } from '@common/time-logging/describe-existing-timelog';
import {
  readExistingTimelogs,
  TIMELOGS_PATH,
  timelogsQuery,
  type TimelogsAnswer,
} from '@common/time-logging/existing-timelogs';
import {
  DUPLICATE_CHECK_RULES,
  findBestTimelogMatch,
  isComparable,
} from '@common/time-logging/match-timelogs';
import type {
  AlreadyLoggedResult,
  ExistingTimelog,
  LogToCompare,
  MatchedTimelog,
} from '@common/time-logging/records';
import { withinLimit } from '@common/time-logging/within-limit';
import { useAccountStore } from '@shared/accounts/account-store';
import { advise, readQuietly } from './advise';

/** Which new logs repeat one on the service. Never fails, and answers within its time limit. */
async function checkPayloads(payloads: readonly LogToCompare[]): Promise<AlreadyLoggedResult> {
  const account = useAccountStore().currentAccount;
  const userId = account?.account.user.id ?? null;
  const matches = payloads.map(() => null);
  const nothing: AlreadyLoggedResult = { matches, timelogs: null, userId, checked: false };
  if (!account?.account.installation.apiEndPoint || !isIdSet(userId)) return nothing;
  const days = payloads.filter(isComparable).map(({ date }) => date);
  if (days.length === 0) return { ...nothing, timelogs: [] };
  return advise(account, {
    component: 'AlreadyLogged',
    foundMessage: 'Possible duplicates found',
    nothing,
    async ask() {
      try {
        const timelogs = await readTimelogs(days, userId);
        const found = payloads.map((payload) => findBestTimelogMatch(payload, timelogs, userId));
        return { result: { matches: found, timelogs, userId, checked: true }, findings: found };
      } catch (error) {
        return { result: { ...nothing, error }, findings: matches, skippedBy: error };
      }
    },
  });
}

function readTimelogs(days: readonly string[], userId: ServiceId): Promise<ExistingTimelog[]> {
  const { checkTimeoutMs, pageSize } = DUPLICATE_CHECK_RULES;
  return withinLimit(checkTimeoutMs, 'Already-logged check', async (race) => {
    const query = timelogsQuery(days, userId, pageSize);
    return readExistingTimelogs(await race(readQuietly<TimelogsAnswer>(TIMELOGS_PATH, query)));
  });
}

async function findExistingFor(payload: LogToCompare): Promise<MatchedTimelog | null> {
  return (await checkPayloads([payload])).matches[0] ?? null;
}

/** Looks again among the logs of an earlier check, without asking the service. */
function rematch(
  payload: LogToCompare,
  timelogs: readonly ExistingTimelog[] | null,
  userId: ServiceId | null,
): MatchedTimelog | null {
  return timelogs && findBestTimelogMatch(payload, timelogs, userId);
}

export function useAlreadyLoggedCheck() {
  return { checkPayloads, findExistingFor, rematch, describeExistingTimelog };
}
