import { isIdSet, type ServiceId } from '@common/service/ids';

export const BLOCKED_TIME_CALENDAR = 'blocked_time';

/** The calendars of a listing that hold time blocks; some name no type. */
export const blockedTimeCalendars = <
  Calendar extends { id?: ServiceId | null; type?: string | null },
>(
  calendars: readonly Calendar[],
): (Calendar & { id: ServiceId })[] =>
  calendars.filter(
    (calendar): calendar is Calendar & { id: ServiceId } =>
      isIdSet(calendar.id) && (!calendar.type || calendar.type === BLOCKED_TIME_CALENDAR),
  );
