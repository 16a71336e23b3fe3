import { messageOf } from '@common/errors/message-of';
import { isIdSet } from '@common/service/ids';
import { TIMELOGS_PATH } from '@common/time-logging/existing-timelogs';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { ref, shallowRef } from 'vue';
import type { DayContext } from '../store/day-edits';
import { keepEqualRecords } from '../store/keep-equal';
import {
  dayTimelogsQuery,
  mergeIncluded,
  timelogsOn,
  withTimelogUpdate,
  type DayTimelogItem,
  type DayTimelogsAnswer,
  type IncludedWithTimelogs,
} from './day-timelogs';
import type { Timelog, TimelogUpdate } from './records';

/** A person with more than 250 logs on each of them has no day to look at. */
const MOST_PAGES = 8;

/** What one load found, and for whom. */
export interface TimelogLoadResult {
  ok: boolean;
  /** Every page was read. */
  complete: boolean;
  /** Something newer was asked meanwhile, or the account changed. */
  stale: boolean;
  error: unknown;
  entries: DayTimelogItem[];
  included: IncludedWithTimelogs;
  date: string;
  accountUuid: string | null;
}

/** The current account's time logs of a day, as the service has them. */
export function useDayTimelogs() {
  const accounts = useAccountStore();
  const timelogs = shallowRef<Timelog[]>([]);
  /** When the service was asked for them, on the page's own clock. */
  const askedAt = ref(0);
  const loading = ref(false);
  const error = shallowRef<unknown>(null);
  /** Whose day the list shows. */
  const loadedFor = shallowRef<DayContext | null>(null);
  const loads = createLatestOnly();

  async function read(date: string): Promise<TimelogLoadResult> {
    const isLatest = loads.start();
    const account = accounts.currentAccount;
    const accountUuid = account?.uuid ?? null;
    const entries: DayTimelogItem[] = [];
    let included: IncludedWithTimelogs = {};
    const result = (found: Partial<TimelogLoadResult>): TimelogLoadResult => ({
      ok: false,
      complete: false,
      stale: !isLatest() || accountUuid !== (accounts.currentAccount?.uuid ?? null),
      error: null,
      entries: [],
      included,
      date,
      accountUuid,
      ...found,
    });

    const userId = account?.account.user.id;
    if (!account || !isIdSet(userId)) return result({ error: 'No account is signed in' });
    try {
      const client = apiClient.forAccount(account);
      for (let page = 1; page <= MOST_PAGES; page += 1) {
        const query = dayTimelogsQuery(date, userId, page);
        const { response } = await client.get<DayTimelogsAnswer>(
          TIMELOGS_PATH,
          query,
          undefined,
          false,
        );
        if (!Array.isArray(response?.timelogs)) {
          throw new Error('Lumivane sent something other than a list of timelogs');
        }
        entries.push(...response.timelogs);
        included = mergeIncluded(included, response.included);
        if (response.meta?.page?.hasMore !== true) {
          return result({ ok: true, complete: true, entries });
        }
        if (!isLatest()) break;
      }
      return result({ ok: true, entries });
    } catch (failure) {
      return result({ error: failure });
    }
  }

  /** Never fails. */
  async function loadTimelogs(date: string): Promise<TimelogLoadResult> {
    loading.value = true;
    const startedAt = performance.now();
    const result = await read(date);
    // The newer load settles the rest.
    if (result.stale) return result;
    loading.value = false;
    const { accountUuid } = result;
    const isSameDay = loadedFor.value?.date === date && loadedFor.value.accountUuid === accountUuid;
    if (result.ok) {
      const loaded = timelogsOn(date, result.entries, result.included);
      timelogs.value = keepEqualRecords(timelogs.value, loaded);
      askedAt.value = startedAt;
      if (!isSameDay) loadedFor.value = { date, accountUuid };
      error.value = null;
    } else {
      console.error('Failed to load timelogs:', messageOf(result.error));
      error.value = result.error;
      if (!isSameDay) {
        timelogs.value = [];
        loadedFor.value = null;
      }
    }
    return result;
  }

  /** What was surely saved shows at once: a slow service lists it much later. */
  function applyUpdate(update: TimelogUpdate): void {
    if (!loadedFor.value || update.uncertain) return;
    timelogs.value = withTimelogUpdate(loadedFor.value.date, timelogs.value, update);
  }

  return { timelogs, askedAt, loading, error, loadedFor, loadTimelogs, applyUpdate };
}

export type DayTimelogs = ReturnType<typeof useDayTimelogs>;
