import { isSameId, type ServiceId } from '@common/service/ids';
import type { TimelogChanges } from '@common/time-logging/timelog-edits';
import type { UnavailableEntry } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createLatestOnly } from '@shared/page/latest-only';
import { ref, shallowRef, type Ref, type ShallowRef } from 'vue';
import { keepEqualRecords } from '../store/keep-equal';
import { createCalendarReader, type CalendarQuestion } from './calendar-reader';
import { loadUnavailableTimes } from './calendar-requests';
import { changeRecentLogs, CONFIRM_WINDOW_MS, rememberCalendarLog } from './recent-logs';
import type { CalendarEntry, EntryTimelog, JustLogged } from './records';

export interface CalendarEvents {
  /** Of the day, the one before and the one after; lists are replaced whole. */
  calendarEvents: Readonly<ShallowRef<CalendarEntry[]>>;
  timeBlocks: Readonly<ShallowRef<CalendarEntry[]>>;
  /** When the service was asked for the time blocks that are there, on the page's own clock. */
  timeBlocksAskedAt: Readonly<Ref<number>>;
  /** Whether the account has time blocks. */
  timeBlocksAvailable: Readonly<Ref<boolean>>;
  unavailableTimes: Readonly<ShallowRef<UnavailableEntry[]>>;
  loading: Readonly<Ref<boolean>>;
  /** Why the calendar events couldn't be loaded. */
  error: Readonly<ShallowRef<unknown>>;
  /** Never fails. */
  loadCalendarEvents(date: string): Promise<void>;
  /** Shows the entry as logged until the service reports its time log. */
  markCalendarEntryLogged(eventId: string, timelog: JustLogged): void;
  updateLoggedTimelog(timeLogId: ServiceId, changes: TimelogChanges): void;
  forgetLoggedTimelog(timeLogId: ServiceId): void;
}

interface DayList {
  name: string;
  entries: ShallowRef<CalendarEntry[]>;
  /** Of what it shows. */
  date: string;
}

type ReadOutcome = { isRead: true } | { isRead: false; failure: unknown };

/** Null when the answer isn't wanted any more. */
async function fill(
  list: DayList,
  date: string,
  reading: Promise<CalendarEntry[]>,
  isWanted: () => boolean,
): Promise<ReadOutcome | null> {
  try {
    const found = await reading;
    if (!isWanted()) return null;
    list.entries.value = keepEqualRecords(list.entries.value, found);
    list.date = date;
    return { isRead: true };
  } catch (failure) {
    if (!isWanted()) return null;
    console.error(`Failed to load ${list.name}:`, failure);
    // A day that is read again keeps what it had.
    if (list.date !== date) list.entries.value = [];
    return { isRead: false, failure };
  }
}

/** The current account's calendar around a day. The window holds the page's one instance. */
export function useCalendarEvents({
  confirmWindowMs = CONFIRM_WINDOW_MS,
}: { confirmWindowMs?: number } = {}): CalendarEvents {
  const accounts = useAccountStore();
  const reader = createCalendarReader();
  const loads = createLatestOnly();
  const calendarEvents = shallowRef<CalendarEntry[]>([]);
  const timeBlocks = shallowRef<CalendarEntry[]>([]);
  const timeBlocksAskedAt = ref(0);
  const timeBlocksAvailable = ref(false);
  const unavailableTimes = shallowRef<UnavailableEntry[]>([]);
  const loading = ref(false);
  const error = shallowRef<unknown>(null);
  /** What the lists were last asked for. */
  let shown: { accountUuid: string; date: string } | null = null;
  const events: DayList = { name: 'calendar events', entries: calendarEvents, date: '' };
  const blocks: DayList = { name: 'time blocks', entries: timeBlocks, date: '' };

  function clear(): void {
    for (const list of [events, blocks]) list.entries.value = [];
    timeBlocksAvailable.value = false;
    unavailableTimes.value = [];
    error.value = null;
    shown = null;
  }

  /**
   * Entries of another day stay until the new ones are there. Those of another account go: their time
   * would be logged on whatever has the same id there.
   */
  function turnTo(accountUuid: string, date: string): void {
    if (shown?.accountUuid !== accountUuid) clear();
    else if (shown.date !== date) unavailableTimes.value = [];
    shown = { accountUuid, date };
  }

  async function loadCalendarEvents(date: string): Promise<void> {
    const isLatest = loads.start();
    const account = accounts.currentAccount;
    if (!account) {
      clear();
      loading.value = false;
      return;
    }
    loading.value = true;
    turnTo(account.uuid, date);
    const question: CalendarQuestion = { account, date, askedAt: Date.now() };
    const startedAt = performance.now();
    const isWanted = (): boolean => isLatest() && accounts.currentAccount?.uuid === account.uuid;

    void loadUnavailableTimes(date, { account }).then((found) => {
      if (isWanted()) unavailableTimes.value = keepEqualRecords(unavailableTimes.value, found);
    });
    const showBlocks = async (): Promise<void> => {
      const outcome = await fill(blocks, date, reader.readTimeBlocks(question), isWanted);
      if (!outcome?.isRead) return;
      timeBlocksAskedAt.value = startedAt;
      timeBlocksAvailable.value = reader.hasTimeBlocks(account);
    };
    const showEvents = async (): Promise<void> => {
      const outcome = await fill(events, date, reader.readEvents(question), isWanted);
      if (outcome) error.value = outcome.isRead ? null : outcome.failure;
    };
    await Promise.all([showBlocks(), showEvents()]);
    if (isLatest()) loading.value = false;
  }

  /** Lays a changed time log, or none, over the entries that show it. */
  function changeShownLogs(change: (entry: CalendarEntry) => EntryTimelog | null): void {
    for (const list of [calendarEvents, timeBlocks]) {
      const changed = list.value.map((entry) => {
        const timelog = change(entry);
        return timelog === entry.timelog ? entry : { ...entry, timelog };
      });
      if (changed.some((entry, place) => entry !== list.value[place])) list.value = changed;
    }
  }

  return {
    calendarEvents,
    timeBlocks,
    timeBlocksAskedAt,
    timeBlocksAvailable,
    unavailableTimes,
    loading,
    error,
    loadCalendarEvents,

    markCalendarEntryLogged(eventId, logged) {
      const accountUuid = accounts.currentAccount?.uuid;
      if (!accountUuid || !eventId) return;
      const timelog = rememberCalendarLog(accountUuid, eventId, logged, confirmWindowMs);
      changeShownLogs((entry) => entry.timelog ?? (entry.id === eventId ? timelog : null));
    },

    updateLoggedTimelog(timeLogId, { minutes, description, isBillable }) {
      const change = (timelog: EntryTimelog): EntryTimelog =>
        isSameId(timelog.id, timeLogId)
          ? {
              ...timelog,
              ...(Number.isFinite(minutes) && { minutes }),
              ...(description !== undefined && { description }),
              ...(isBillable !== undefined && { isBillable }),
            }
          : timelog;
      changeRecentLogs(change);
      changeShownLogs(({ timelog }) => timelog && change(timelog));
    },

    forgetLoggedTimelog(timeLogId) {
      const forget = (timelog: EntryTimelog): EntryTimelog | null =>
        isSameId(timelog.id, timeLogId) ? null : timelog;
      if (changeRecentLogs(forget)) changeShownLogs(({ timelog }) => timelog && forget(timelog));
    },
  };
}
