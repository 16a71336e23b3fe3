import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { WorkingDay } from './people';
import { RecordedDay } from './recorded-day';

/**
 * What was recorded on a day that lies so many days from today, and not later than now. Earlier
 * versions kept it in the database, from where the app takes it over.
 */
export function recordedDocuments(tell: WorkingDay, accountUuid: string, days: number) {
  const now = Date.now();
  const date = tsToLocalDateStr(addDays(new Date(now), days).getTime());
  return tell(new RecordedDay(date, accountUuid))
    .events.filter(({ ts }) => ts <= now)
    .map((event) => ({ ...event, _id: event.id, type: 'rawEvent' }));
}
