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

/** Hours of the 24-hour clock are understood too; larger numbers count as 12. */
export function withTypedHour(time: number, hour: number): number {
  return hour > 12 && hour < 24 ? hour * 60 + (time % 60) : withHour(time, hour > 23 ? 12 : hour);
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
