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
import type { ReadService } from '@common/time-logging/target-reads';
import { withinLimit } from '@common/time-logging/within-limit';
import { useAccountStore } from '@shared/accounts/account-store';
import { advise, type CheckOptions } from './advise';

/** Which new logs repeat one on the service. Never fails, and answers within its time limit. */
async function checkPayloads(
  payloads: readonly LogToCompare[],
  options: CheckOptions = {},
): Promise<AlreadyLoggedResult> {
  const account = options.account ?? useAccountStore().currentAccount;
  const userId = account?.account.user.id ?? null;
  const matches = payloads.map(() => null);
  const nothing: AlreadyLoggedResult = { matches, timelogs: null, userId, checked: false };
  if (!account?.account.installation.apiEndPoint || !isIdSet(userId)) return nothing;
  const days = payloads.filter(isComparable).map(({ date }) => date);
  if (days.length === 0) return { ...nothing, timelogs: [] };
  return advise(options, {
    component: 'AlreadyLogged',
    foundMessage: 'Possible duplicates found',
    nothing,
    async ask(read) {
      try {
        const timelogs = await readTimelogs(days, userId, read);
        const found = payloads.map((payload) => findBestTimelogMatch(payload, timelogs, userId));
        return { result: { matches: found, timelogs, userId, checked: true }, findings: found };
      } catch (error) {
        return { result: { ...nothing, error }, findings: matches, skippedBy: error };
      }
    },
  });
}

function readTimelogs(
  days: readonly string[],
  userId: ServiceId,
  read: ReadService,
): Promise<ExistingTimelog[]> {
  const { checkTimeoutMs, pageSize } = DUPLICATE_CHECK_RULES;
  return withinLimit(checkTimeoutMs, 'Already-logged check', async (race) => {
    const query = timelogsQuery(days, userId, pageSize);
    return readExistingTimelogs(await race(read<TimelogsAnswer>(TIMELOGS_PATH, query)));
  });
}

async function findExistingFor(
  payload: LogToCompare,
  options?: CheckOptions,
): Promise<MatchedTimelog | null> {
  return (await checkPayloads([payload], options)).matches[0] ?? null;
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
