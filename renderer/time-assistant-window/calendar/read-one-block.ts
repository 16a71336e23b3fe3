import type { AccountRecord } from '@common/accounts/records';
import { isIdSet } from '@common/service/ids';
import { tsToLocalDateStr } from '@common/time/local-day';
import { BLOCKED_TIME_CALENDAR } from './blocked-time-calendars';
import { fetchCalendarEvents } from './calendar-requests';
import { normaliseCalendarEvent } from './normalise-event';
import { withRecentLog } from './recent-logs';
import type { CalendarEntry } from './records';

/** A time block as the service has it now; null when it is gone from its day. */
export async function readOneBlock(
  { id, calendarId, startTime }: CalendarEntry,
  account: AccountRecord,
): Promise<CalendarEntry | null> {
  if (!isIdSet(calendarId)) return null;
  const askedAt = Date.now();
  const { events, included } = await fetchCalendarEvents(
    calendarId,
    tsToLocalDateStr(startTime),
    BLOCKED_TIME_CALENDAR,
    { account, showErrors: false },
  );
  const event = events.find((one) => String(one.id) === id && one.status !== 'deleted');
  if (!event) return null;
  const block = normaliseCalendarEvent(event, included, BLOCKED_TIME_CALENDAR, calendarId);
  return withRecentLog(account.uuid, block, askedAt);
}
