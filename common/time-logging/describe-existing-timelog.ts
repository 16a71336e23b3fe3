import { formatMinutesDuration } from '../time/minutes-text';
import type { ExistingTimelog } from './records';

const LONGEST_DESCRIPTION = 80;

/** One line that lets the user recognise the log: 09:00–10:30 (1h 30m), "Design review". */
export function describeExistingTimelog(timelog: ExistingTimelog): string {
  const { startMs, minutes } = timelog;
  const time =
    startMs === null
      ? 'No start time'
      : `${timeOfDay(startMs)}–${timeOfDay(startMs + minutes * 60_000)}`;
  return `${time} (${formatMinutesDuration(minutes)}), ${quoted(timelog.description)}`;
}

function timeOfDay(timestamp: number): string {
  const date = new Date(timestamp);
  return [date.getHours(), date.getMinutes()].map((part) => `${part}`.padStart(2, '0')).join(':');
}

function quoted(description: string): string {
  const text = description.trim().replace(/\s+/g, ' ');
  if (!text) return 'no description';
  const isLong = text.length > LONGEST_DESCRIPTION;
  return `"${isLong ? `${text.slice(0, LONGEST_DESCRIPTION - 1)}…` : text}"`;
}
