/**
 * Times of day as the log forms show them: "09:05 AM", "12:00 PM". As numbers they are minutes since
 * midnight.
 */

const CLOCK_TEXT = /^([0-9]{1,2}):([0-9]{2})\s*([AP])M$/i;
const DAY = 24 * 60;

export function parseClockText(text: string): number | null {
  const [, hourText, minuteText, period = ''] = CLOCK_TEXT.exec(text) ?? [];
  const hour = Number(hourText);
  const minute = Number(minuteText);
  if (!(hour >= 1 && hour <= 12 && minute < 60)) return null;
  return ((hour % 12) + (period.toUpperCase() === 'P' ? 12 : 0)) * 60 + minute;
}

/** Minutes before midnight or past the end of the day are those of the neighbouring day. */
export function formatClockText(minutes: number): string {
  const ofDay = ((minutes % DAY) + DAY) % DAY;
  const hour = Math.floor(ofDay / 60);
  const [hourText, minuteText] = [hour % 12 || 12, ofDay % 60].map((part) =>
    String(part).padStart(2, '0'),
  );
  return `${hourText}:${minuteText} ${hour < 12 ? 'AM' : 'PM'}`;
}

/** On the 24-hour clock, as the service takes times: "13:05". */
export function formatServiceClock(minutes: number): string {
  const ofDay = ((minutes % DAY) + DAY) % DAY;
  const parts = [Math.floor(ofDay / 60), ofDay % 60];
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}

/** The clock time some minutes earlier; empty when the text is no time. */
export function subtractMinutes(clockText: string, minutes: number): string {
  const time = parseClockText(clockText);
  return time === null ? '' : formatClockText(time - minutes);
}
