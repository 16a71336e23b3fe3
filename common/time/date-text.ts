import { daysBetween } from './days';

/** "Mar 5, 2026", whatever date format the account has; by the computer's own days unless told. */
export function formatDate(date: Date, timeZone?: 'UTC'): string {
  const form = { month: 'short', day: 'numeric', year: 'numeric' } as const;
  return date.toLocaleDateString('en-US', { ...form, timeZone });
}

const NEAR_DAYS: Record<number, string> = { [-1]: 'Yesterday', 0: 'Today', 1: 'Tomorrow' };

/** "Due Today", "Starts Mar 5, 2026". */
export function relativeDateText(date: Date, type: 'start' | 'due', today: Date): string {
  const near = NEAR_DAYS[daysBetween(today, date)];
  if (type === 'due') return near ? `Due ${near}` : `Due on ${formatDate(date)}`;
  return `Starts ${near ?? formatDate(date)}`;
}

/** Made once, and not before it is needed: the first one costs a window some of its start. */
let monthFormat: Intl.DateTimeFormat | undefined;

/** "Today", "12 May", or "12 May 2027" in another year. */
export function friendlyDateLabel(date: Date, today: Date): string {
  const near = NEAR_DAYS[daysBetween(today, date)];
  if (near) return near;
  monthFormat ??= new Intl.DateTimeFormat('en-US', { month: 'short' });
  const dayAndMonth = `${date.getDate()} ${monthFormat.format(date)}`;
  const year = date.getFullYear();
  return year === today.getFullYear() ? dayAndMonth : `${dayAndMonth} ${year}`;
}
