import type { AccountRecord } from '@common/accounts/records';
import { isIdSet, type ServiceId } from '@common/service/ids';
import { markApprovedDays } from './approved-days';
import { BLOCKED_TIME_CALENDAR, blockedTimeCalendars } from './blocked-time-calendars';
import { fetchCalendarEvents, listCalendars, loadApprovedDates } from './calendar-requests';
import { normaliseCalendarEvent } from './normalise-event';
import { withRecentLog } from './recent-logs';
import type { CalendarEntry, CalendarType } from './records';

interface KnownCalendar {
  id: ServiceId;
  type: CalendarType;
}

/** Which entries are read, for whom, and since when. */
export interface CalendarQuestion {
  account: AccountRecord;
  /** "YYYY-MM-DD"; the days before and after are read with it. */
  date: string;
  askedAt: number;
}

/** Reads the entries of a day. An account's calendars are listed once in the life of the page. */
export function createCalendarReader() {
  const eventCalendars = new Map<string, KnownCalendar[]>();
  const blockCalendars = new Map<string, KnownCalendar[]>();
  const withoutTimeBlocks = new Set<string>();

  async function eventCalendarsOf(account: AccountRecord): Promise<KnownCalendar[]> {
    const known = eventCalendars.get(account.uuid);
    if (known) return known;
    const types = ['google', 'outlook'] as const;
    const lists = await Promise.all(
      types.map(async (type) => {
        const { calendars } = await listCalendars(type, { account });
        return calendars.flatMap(({ id }) => (isIdSet(id) ? { id, type } : []));
      }),
    );
    const found = lists.flat();
    eventCalendars.set(account.uuid, found);
    return found;
  }

  async function blockCalendarsOf(account: AccountRecord): Promise<KnownCalendar[]> {
    const known = blockCalendars.get(account.uuid);
    if (known || withoutTimeBlocks.has(account.uuid)) return known ?? [];
    const { calendars, refused } = await listCalendars(BLOCKED_TIME_CALENDAR, { account });
    if (refused) withoutTimeBlocks.add(account.uuid);
    const found = blockedTimeCalendars(calendars).map(
      ({ id }) => ({ id, type: BLOCKED_TIME_CALENDAR }) as const,
    );
    // One may be made later.
    if (found.length) blockCalendars.set(account.uuid, found);
    return found;
  }

  return {
    async readEvents(question: CalendarQuestion): Promise<CalendarEntry[]> {
      return readEntries(await eventCalendarsOf(question.account), question);
    },

    async readTimeBlocks(question: CalendarQuestion): Promise<CalendarEntry[]> {
      const { account, date } = question;
      const calendars = await blockCalendarsOf(account);
      if (!calendars.length) return [];
      const [blocks, approvedDates] = await Promise.all([
        readEntries(calendars, question),
        loadApprovedDates(date, { account }),
      ]);
      return markApprovedDays(blocks, approvedDates);
    },

    /** False once the service has refused to list them. */
    hasTimeBlocks: ({ uuid }: AccountRecord): boolean => !withoutTimeBlocks.has(uuid),
  };
}

async function readEntries(
  calendars: readonly KnownCalendar[],
  { account, date, askedAt }: CalendarQuestion,
): Promise<CalendarEntry[]> {
  const lists = await Promise.all(
    calendars.map(async ({ id, type }) => {
      const { events, included } = await fetchCalendarEvents(id, date, type, { account });
      return events
        .filter(({ status }) => status !== 'deleted')
        .map((event) => normaliseCalendarEvent(event, included, type, id));
    }),
  );
  return lists
    .flat()
    .filter(({ startTime, endTime }) => Number.isFinite(startTime) && Number.isFinite(endTime))
    .map((entry) => withRecentLog(account.uuid, entry, askedAt))
    .sort((one, other) => one.startTime - other.startTime);
}
