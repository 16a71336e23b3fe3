import { formatTime } from '@common/time-assistant/recorded-time';
import { durationMsToMinutes, formatMinutesDuration } from '@common/time/minutes-text';
import type { CalendarEntry } from '../../calendar/records';

const UNKNOWN_MINUTES = 60;

export function blockMinutes({
  startTime,
  endTime,
}: Pick<CalendarEntry, 'startTime' | 'endTime'>): number {
  return durationMsToMinutes(endTime - startTime) || UNKNOWN_MINUTES;
}

/** "xs" and "sm" have room for one row. */
export function blockSize(minutes: number): 'xs' | 'sm' | 'auto' {
  if (minutes < 30) return 'xs';
  return minutes < 45 ? 'sm' : 'auto';
}

/** "9:00 am - 10:30 am", or "09:00 - 10:30" where the account has a 24-hour clock. */
export function blockRange(
  { startTime, endTime }: Pick<CalendarEntry, 'startTime' | 'endTime'>,
  timeFormat: string | undefined,
): string {
  const clock = timeFormat === 'h:mmA' ? formatHalfDayTime : formatTime;
  return `${clock(startTime)} - ${clock(endTime)}`.toLowerCase();
}

const formatHalfDayTime = (time: number): string =>
  new Date(time).toLocaleTimeString(undefined, {
    hour: 'numeric',
    minute: '2-digit',
    hour12: true,
  });

export const loggedText = (minutes: number): string => `Logged: ${formatMinutesDuration(minutes)}`;
