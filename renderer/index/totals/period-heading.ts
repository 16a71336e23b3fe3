import { addDays } from '@common/time/days';
import { DEFAULT_WEEK_STARTS_ON, getTotalsRange } from '@common/timers/totals';
import type { SummaryPeriod } from './records';

const DAY_AND_MONTH = { day: 'numeric', month: 'long' } as const;

/** "Wednesday 24 December" or "22 – 28 December", as the locale writes days. */
export function periodHeading(
  now: Date | number,
  period: SummaryPeriod,
  weekStartsOn = DEFAULT_WEEK_STARTS_ON,
  locale?: string,
): string {
  const write = (day: Date, options: Intl.DateTimeFormatOptions): string =>
    day.toLocaleDateString(locale, options);
  if (period === 'today') return write(new Date(now), { weekday: 'long', ...DAY_AND_MONTH });
  const { weekStart, weekEnd } = getTotalsRange(now, weekStartsOn);
  const last = addDays(weekEnd, -1);
  const isOneMonth = weekStart.getMonth() === last.getMonth();
  // The month is named once, on the outer side of the two days: "December 22 – 28".
  const monthFirst = isOneMonth && isMonthFirst(locale);
  const first = write(weekStart, isOneMonth && !monthFirst ? { day: 'numeric' } : DAY_AND_MONTH);
  return `${first} – ${write(last, monthFirst ? { day: 'numeric' } : DAY_AND_MONTH)}`;
}

function isMonthFirst(locale: string | undefined): boolean {
  const parts = new Intl.DateTimeFormat(locale, DAY_AND_MONTH).formatToParts();
  return parts.find(({ type }) => type !== 'literal')?.type === 'month';
}
