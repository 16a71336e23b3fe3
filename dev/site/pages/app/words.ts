import { addDays } from '../../world/local-time';
import type { Person } from '../../world/records';

/* How the pages write times, days and amounts. */

/** Days and times are written as their reader has chosen in the settings. */
type Reader = Pick<Person, 'dateFormat' | 'timeFormat' | 'timeZone'>;

/** Making a format takes longer than the rest of a row. */
const formats = new Map<string, Intl.DateTimeFormat>();

function formatted(at: Date, reader: Reader, options: Intl.DateTimeFormatOptions): string {
  const locale = reader.dateFormat.startsWith('mm') ? 'en-US' : 'en-GB';
  const key = locale + JSON.stringify(options);
  const format = formats.get(key) ?? new Intl.DateTimeFormat(locale, options);
  formats.set(key, format);
  return format.format(at);
}

export function durationText(minutes: number): string {
  const hours = Math.floor(minutes / 60);
  const rest = Math.round(minutes % 60);
  if (!hours) return `${rest}m`;
  return rest ? `${hours}h ${rest}m` : `${hours}h`;
}

/** "09:05" of minutes since midnight. */
export function clockTimeText(minutes: number): string {
  const part = (value: number): string => String(Math.floor(value)).padStart(2, '0');
  return `${part(minutes / 60)}:${part(minutes % 60)}`;
}

/** The hours beside a day. */
export function hourText(hour: number, { timeFormat }: Reader): string {
  if (timeFormat === 'HH:MM') return clockTimeText(hour * 60);
  return `${hour % 12 || 12} ${hour % 24 < 12 ? 'AM' : 'PM'}`;
}

export function dayText(
  day: string,
  reader: Reader,
  options: Intl.DateTimeFormatOptions = {},
): string {
  const shape = { day: 'numeric', month: 'short', ...options, timeZone: 'UTC' } as const;
  return formatted(new Date(`${day}T00:00:00Z`), reader, shape);
}

/** Days near today by their names, the others by their date. */
export function nearDayText(day: string, today: string, reader: Reader): string {
  if (day === today) return 'Today';
  if (day === addDays(today, 1)) return 'Tomorrow';
  if (day === addDays(today, -1)) return 'Yesterday';
  if (day > today && day < addDays(today, 7)) return dayText(day, reader, { weekday: 'short' });
  return dayText(day, reader, day.slice(0, 4) === today.slice(0, 4) ? {} : { year: 'numeric' });
}

export function timeText(instant: string, reader: Reader): string {
  const isShort = reader.timeFormat !== 'HH:MM';
  return formatted(new Date(instant), reader, {
    hour: isShort ? 'numeric' : '2-digit',
    minute: '2-digit',
    hourCycle: isShort ? 'h12' : 'h23',
    timeZone: reader.timeZone,
  });
}

export function agoText(instant: string, now: Date): string {
  const minutes = Math.round((now.getTime() - Date.parse(instant)) / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours} h ago`;
  const days = Math.round(hours / 24);
  return days === 1 ? 'yesterday' : `${days} days ago`;
}

export function sizeText(bytes: number): string {
  if (bytes < 1000) return `${bytes} B`;
  const units = ['kB', 'MB', 'GB'];
  let value = bytes / 1000;
  let unit = 0;
  while (value >= 1000 && unit < units.length - 1) {
    value /= 1000;
    unit += 1;
  }
  return `${value < 10 ? value.toFixed(1) : Math.round(value)} ${units[unit]}`;
}

export function countText(count: number, one: string, many = `${one}s`): string {
  return `${count} ${count === 1 ? one : many}`;
}
