import { daysBetween } from './days';

/** "Mar 5, 2026", whatever date format the account has. */
export function formatDate(date: Date): string {
  return date.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year: 'numeric' });
}

const NEAR_DAYS: Record<number, string> = { [-1]: 'Yesterday', 0: 'Today', 1: 'Tomorrow' };

/** "Due Today", "Starts Mar 5, 2026". */
export function relativeDateText(date: Date, type: 'start' | 'due', today: Date): string {
  const near = NEAR_DAYS[daysBetween(today, date)];
  if (type === 'due') return near ? `Due ${near}` : `Due on ${formatDate(date)}`;
  return `Starts ${near ?? formatDate(date)}`;
}
