/** What the time panel's fields and keys make of a time, in minutes since midnight. */

/** The hour on the clock's face; the period stays. 12 and 0 are the same. */
export function withHour(time: number, hour: number): number {
  return Math.floor(time / 720) * 720 + (hour % 12) * 60 + (time % 60);
}

export function withMinute(time: number, minute: number): number {
  return time - (time % 60) + minute;
}

export function withPeriod(time: number, period: string): number {
  return (time % 720) + (period === 'PM' ? 720 : 0);
}

/** May give the next hour. */
export function roundMinute(time: number, step: number | null): number {
  return step ? withMinute(time, Math.round((time % 60) / step) * step) : time;
}

/**
 * Above 11, a typed hour is one of the day: nobody means 12:30 AM with 12:30. With `hasDayClock` each is;
 * an emptied field counts as 12 of the same half.
 */
export function withTypedHour(time: number, typed: string, hasDayClock: boolean): number {
  const hour = Number(typed);
  const isOfDay = hasDayClock ? typed !== '' : hour > 11 && hour < 24;
  return isOfDay ? (hour % 24) * 60 + (time % 60) : withHour(time, hour);
}

/** 60 minutes and more go on into the next hour. */
export function withTypedMinute(time: number, minute: number, step: number | null): number {
  return roundMinute(withMinute(time, minute), step);
}

/** Round the clock's face; the period stays. */
export function stepHour(time: number, step: 1 | -1): number {
  return withHour(time, (Math.floor(time / 60) + step + 12) % 12);
}

/** Round the hour, which stays. */
export function stepMinute(time: number, step: 5 | -5): number {
  const minute = (time % 60) + step;
  if (minute >= 60) return withMinute(time, 0);
  return withMinute(time, minute < 0 ? 55 : minute);
}

const WHOLE_TIME = /^(\d{1,2})\D{0,3}([0-5]\d)(?::\d\d)?\s*(?:([ap])\.?m\.?)?$/i;

/** A copied text that is a time and nothing else, such as 09:30, 9h30, 0930 or 9:30 pm. */
export function withPastedTime(time: number, text: string, hasDayClock: boolean): number | null {
  const [, hour, minute, half] = WHOLE_TIME.exec(text.normalize('NFKC').trim()) ?? [];
  if (!hour || Number(hour) > 24) return null;
  const pasted = withMinute(withTypedHour(time, hour, hasDayClock), Number(minute));
  return half ? withPeriod(pasted, `${half.toUpperCase()}M`) : pasted;
}
