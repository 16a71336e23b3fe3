/** Local calendar days; the time of day of the dates doesn't count. */

const DAY = 86_400_000;

export function startOfDay(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate());
}

/** The same time of day some days later, also when the clock changes in between. */
export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(moved.getDate() + days);
  return moved;
}

/** Whole days from one date to another, below 0 when that is earlier. */
export function daysBetween(from: Date, to: Date): number {
  // Rounded, because a day lasts 23 or 25 hours when the clock changes.
  return Math.round((startOfDay(to).getTime() - startOfDay(from).getTime()) / DAY);
}
