import { messageOf } from '@common/errors/message-of';
import { isIdSet, type ServiceId } from '@common/service/ids';
import { isFullDayOff, unavailableDaysFrom } from '@common/timers/time-off';
import { unavailableRange, type UnavailableByDate } from '@common/timers/totals';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { shallowReadonly, shallowRef } from 'vue';

const PATH = '/projects/api/v3/timesheets/unavailabletimes.json';
const FRESH_MS = 30 * 60_000;
const PAUSE_AFTER_FAILURE_MS = 10 * 60_000;

interface UnavailableSnapshot {
  accountUuid: string;
  /** The first of the days. */
  rangeKey: string;
  dateKeys: ReadonlySet<string>;
  byDate: UnavailableByDate;
  fetchedAt: number;
}

/** One account's time off of two weeks. */
interface Wanted {
  accountUuid: string;
  userId: ServiceId;
  range: ReturnType<typeof unavailableRange>;
  key: string;
}

const known = shallowRef<UnavailableSnapshot | null>(null);
let underWay: { key: string; done: Promise<void> } | null = null;
let failure: { key: string; at: number } | null = null;

/** The current account's time off of this week and the next; one state for the whole page. */
export function useUnavailableTimes() {
  const accounts = useAccountStore();

  const snapshot = (): UnavailableSnapshot | null =>
    known.value?.accountUuid === accounts.currentAccount?.uuid ? known.value : null;

  function wanted(): Wanted | null {
    const accountUuid = accounts.currentAccount?.uuid;
    const userId = accounts.currentAccount?.account.user.id;
    if (!accountUuid || !isIdSet(userId)) return null;
    const range = unavailableRange(Date.now());
    return { accountUuid, userId, range, key: `${accountUuid}|${range.rangeKey}` };
  }

  /** Loads what is missing or old. Never fails: then what was known stays. */
  async function ensureFresh({ force = false, maxAgeMs = FRESH_MS } = {}): Promise<void> {
    const time = wanted();
    if (!time) return;
    if (underWay?.key === time.key) return underWay.done;
    if (!force && (isFresh(time, maxAgeMs) || hasJustFailed(time))) return;
    const load = { key: time.key, done: read(time) };
    underWay = load;
    await load.done;
    if (underWay === load) underWay = null;
  }

  function isFresh({ range }: Wanted, maxAgeMs: number): boolean {
    const loaded = snapshot();
    return loaded?.rangeKey === range.rangeKey && Date.now() - loaded.fetchedAt < maxAgeMs;
  }

  const hasJustFailed = ({ key }: Wanted): boolean =>
    failure?.key === key && Date.now() - failure.at < PAUSE_AFTER_FAILURE_MS;

  async function read({ accountUuid, userId, range, key }: Wanted): Promise<void> {
    const { rangeKey, startDate, endDate, dateKeys } = range;
    const query = {
      userId,
      startDate,
      endDate,
      useCaching: false,
      include: 'unavailableTimes,calendarEventTypes',
      pageSize: 200,
    };
    try {
      const { response } = await apiClient.get<{ unavailableTimes?: unknown }>(
        PATH,
        query,
        null,
        false,
      );
      if (!Array.isArray(response?.unavailableTimes)) {
        throw new Error('The response had no unavailableTimes');
      }
      if (accounts.currentAccount?.uuid !== accountUuid) return;
      known.value = {
        accountUuid,
        rangeKey,
        dateKeys: new Set(dateKeys),
        byDate: unavailableDaysFrom(response, dateKeys),
        fetchedAt: Date.now(),
      };
      failure = null;
    } catch (error) {
      console.warn('Unavailable time for the Timer could not be loaded:', messageOf(error));
      failure = { key, at: Date.now() };
    }
  }

  return {
    known: shallowReadonly(known),
    ensureFresh,
    /** Also last week's, until this week's is loaded: its second week is this one. */
    unavailableByDate: (): UnavailableByDate | null => snapshot()?.byDate ?? null,
    /** False for a day that nothing is known of. */
    isDayOff(dateKey: string, dailyTargetMinutes: number): boolean {
      const loaded = snapshot();
      if (!loaded?.dateKeys.has(dateKey)) return false;
      return isFullDayOff(loaded.byDate[dateKey], dailyTargetMinutes);
    },
  };
}
