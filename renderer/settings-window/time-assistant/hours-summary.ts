import type { WorkingHours } from '@common/settings/records';
import { WEEKDAY_SHORT } from '@common/time/describe-days';

const MONDAY_FIRST = [1, 2, 3, 4, 5, 6, 0];

function daysText(days: readonly number[]): string {
  const places = MONDAY_FIRST.flatMap((day, place) => (days.includes(day) ? [place] : []));
  const names = places.map((place) => WEEKDAY_SHORT[MONDAY_FIRST[place] ?? 0]);
  const first = places[0] ?? 0;
  const hasNoGap = places.every((place, index) => place === first + index);
  if (!places.length) return 'no days';
  if (places.length === 7) return 'every day';
  return places.length > 2 && hasNoGap ? `${names[0]}–${names.at(-1)}` : names.join(', ');
}

/** "09:00–17:00, Mon–Fri" */
export function hoursSummary({ startTime, endTime, daysOfWeek }: WorkingHours): string {
  return `${startTime}–${endTime}, ${daysText(daysOfWeek)}`;
}
