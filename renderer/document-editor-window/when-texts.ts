import { addDays, startOfDay } from '@common/time/days';
import { counted } from '@common/values/counted';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Null after the first hour. A time ahead of the clock has only just been. */
function withinTheHour(time: number, now: number): string | null {
  const age = now - time;
  if (age < MINUTE) return 'just now';
  return age < HOUR ? `${counted(Math.floor(age / MINUTE), 'minute')} ago` : null;
}

/** "2 hours ago", "on May 12"; empty for a time that can't be read. */
export function uploadedWhen(uploadedAt: string | null, now: number): string {
  const time = Date.parse(uploadedAt ?? '');
  if (Number.isNaN(time)) return '';
  const recent = withinTheHour(time, now);
  if (recent) return recent;
  const age = now - time;
  if (age < DAY) return `${counted(Math.floor(age / HOUR), 'hour')} ago`;
  const date = new Date(time).toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
  return `on ${date}`;
}

/** "today at 9:05", "yesterday at 17:30", "12 May"; empty for a time that can't be read. */
export function lockedWhen(lockedAt: string | null, now: number): string {
  const time = Date.parse(lockedAt ?? '');
  if (Number.isNaN(time)) return '';
  const recent = withinTheHour(time, now);
  if (recent) return recent;

  const locked = new Date(time);
  const today = startOfDay(new Date(now));
  const clock = locked.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });
  if (locked >= today) return `today at ${clock}`;
  if (locked >= addDays(today, -1)) return `yesterday at ${clock}`;
  return locked.toLocaleDateString(undefined, {
    day: 'numeric',
    month: 'short',
    ...(locked.getFullYear() !== today.getFullYear() && { year: 'numeric' }),
  });
}

/** In whole minutes, so that it changes seldom. */
export function uploadsWhen(dueAt: number, now: number): string {
  const minutes = Math.round((dueAt - now) / MINUTE);
  if (minutes < 1) return 'Uploads in under a minute.';
  return minutes === 1 ? 'Uploads in about a minute.' : `Uploads in about ${minutes} minutes.`;
}
