/** Six weeks from Monday that hold the date's month, always as many: the calendar keeps its height. */
export function weeksAround(date: Date): Date[][] {
  const year = date.getFullYear();
  const month = date.getMonth();
  const daysBefore = (new Date(year, month, 1).getDay() + 6) % 7;
  return Array.from({ length: 6 }, (_, week) =>
    Array.from({ length: 7 }, (_, day) => new Date(year, month, 1 - daysBefore + week * 7 + day)),
  );
}

/** The same day of another month, or that month's last when it is shorter. */
export function addMonths(date: Date, months: number): Date {
  const year = date.getFullYear();
  const month = date.getMonth() + months;
  const lastDay = new Date(year, month + 1, 0).getDate();
  return new Date(year, month, Math.min(date.getDate(), lastDay));
}
