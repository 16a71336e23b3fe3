/** Local days are texts "YYYY-MM-DD" of the computer's own calendar, so they compare as plain texts. */

const LOCAL_DAY = /^\d{4}-\d{2}-\d{2}$/;

export function isLocalDay(value: unknown): value is string {
  return typeof value === 'string' && LOCAL_DAY.test(value);
}

/** The local day of a time in milliseconds. */
export function tsToLocalDateStr(timestamp: number): string {
  const date = new Date(timestamp);
  const year = String(date.getFullYear()).padStart(4, '0');
  const month = String(date.getMonth() + 1).padStart(2, '0');
  const day = String(date.getDate()).padStart(2, '0');
  return `${year}-${month}-${day}`;
}

export const getTodayStr = (): string => tsToLocalDateStr(Date.now());

/**
 * Local midnight at the start of a day and at the start of the next. The calendar finds the second
 * one, because a day lasts 23 or 25 hours when the clock changes.
 */
export function getLocalDayBounds(localDay: string): { dayStartTs: number; dayEndTs: number } {
  const [year = NaN, month = NaN, day = NaN] = localDay.split('-').map(Number);
  return {
    dayStartTs: new Date(year, month - 1, day).getTime(),
    dayEndTs: new Date(year, month - 1, day + 1).getTime(),
  };
}
