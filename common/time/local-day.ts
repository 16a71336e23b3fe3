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

export const getMidnightTs = (localDay: string): number => getLocalDayBounds(localDay).dayStartTs;

/** Clocks change on a quarter of an hour. */
const QUARTER_MS = 15 * 60_000;

/**
 * What the clocks here show, in milliseconds as if nobody ever changed them: 24 hours a day. Some are
 * skipped, others come twice.
 */
export const clockAt = (timestamp: number): number =>
  timestamp - new Date(timestamp).getTimezoneOffset() * 60_000;

/**
 * The same at the end of something. What ends as the clocks change goes until the old time, not until
 * the new one.
 */
export const clockUntil = (timestamp: number): number => clockAt(timestamp - 1) + 1;

/**
 * When the clocks here show it: in an hour that comes twice the first time, unless `near` is in the
 * second one; in an hour that is skipped the moment when it is.
 */
export function whenClocksShow(clock: number, near = NaN): number {
  const alike = clock + near - clockAt(near);
  if (clockAt(alike) === clock) return alike;
  const shown = new Date(clock);
  const midnight = shown.setUTCHours(0, 0, 0, 0);
  const [year, month, day] = [shown.getUTCFullYear(), shown.getUTCMonth(), shown.getUTCDate()];
  const moment = new Date(year, month, day, 0, 0, 0, clock - midnight).getTime();
  const skipped = clockAt(moment) - clock;
  if (skipped === 0) return moment;
  let change = Math.floor((moment - skipped) / QUARTER_MS) * QUARTER_MS;
  while (clockAt(change) < clock) change += QUARTER_MS;
  return change;
}
