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
  const { events } = tell(new RecordedDay(date, accountUuid));
  const earlier = days === 0 ? headStart(now, events[0]?.ts, events.at(-1)?.ts) : 0;
  return events
    .map((event) => ({ ...event, ts: event.ts - earlier }))
    .filter(({ ts }) => ts <= now)
    .map((event) => ({ ...event, _id: event.id, type: 'rawEvent' }));
}

/**
 * Whoever looks in the morning, or at night, sees a morning's work, too: as far as the day allows. In the
 * evening, the work has lasted until now, where the day opens.
 */
function headStart(now: number, begin = now, end = now): number {
  if (end < now) return end - now;
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  const noon = new Date(now).setHours(12, 0, 0, 0);
  return Math.max(0, Math.min(noon - now, begin - midnight));
}
