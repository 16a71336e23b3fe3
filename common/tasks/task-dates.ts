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
