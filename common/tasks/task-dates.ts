import { friendlyDateLabel } from '../time/date-text';
import { daysBetween } from '../time/days';
import { getMidnightTs } from '../time/local-day';

/** Local days "YYYY-MM-DD", empty when unset. */
export interface TaskDates {
  startDate: string;
  dueDate: string;
}

const dayOf = (date: string) => date.slice(0, 10);

/**
 * The dates after one of them was chosen: a task never starts after it is due, so the other one moves
 * along. An empty date clears that one alone.
 */
export function orderStartAndDue(
  { startDate, dueDate }: TaskDates,
  dateType: keyof TaskDates,
  date: string,
): TaskDates {
  if (dateType === 'startDate') {
    const isPast = date && dueDate && dayOf(dueDate) < dayOf(date);
    return { startDate: date, dueDate: isPast ? date : dueDate };
  }
  const isLater = date && startDate && dayOf(startDate) > dayOf(date);
  return { startDate: isLater ? date : startDate, dueDate: date };
}

const dateOf = (day: string) => new Date(getMidnightTs(dayOf(day)));

/** "Today – 20 May" in as few words as the dates need; empty without any. */
export function taskDatesText({ startDate, dueDate }: TaskDates, today: Date): string {
  const start = startDate && friendlyDateLabel(dateOf(startDate), today);
  const due = dueDate && friendlyDateLabel(dateOf(dueDate), today);
  if (!due) return start && `Starts ${start}`;
  return !start || start === due ? due : `${start} – ${due}`;
}

/** How soon a task is due; null when that is no matter yet. */
export function dueUrgency(dueDate: string, today: Date): 'late' | 'today' | 'upcoming' | null {
  if (!dueDate) return null;
  const days = daysBetween(today, dateOf(dueDate));
  if (days < 0) return 'late';
  if (days > 1) return null;
  return days ? 'upcoming' : 'today';
}
