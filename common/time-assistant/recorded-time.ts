import { getLocalDayBounds, tsToLocalDateStr } from '../time/local-day';
import { durationMsToMinutes } from '../time/minutes-text';
import type { TimeRange } from './records/activity';
import type { SuggestedLog } from './records/suggestions';

interface DayPiece extends TimeRange {
  date: string;
}

/** A span cut at each local midnight, with the day of each piece. */
export function splitByMidnight(start: number, end: number): DayPiece[] {
  const pieces: DayPiece[] = [];
  let cursor = start;
  while (cursor < end) {
    const date = tsToLocalDateStr(cursor);
    const endTime = Math.min(end, getLocalDayBounds(date).dayEndTs);
    pieces.push({ startTime: cursor, endTime, date });
    cursor = endTime;
  }
  return pieces;
}

export function timestampToMinuteOfDay(timestamp: number): number {
  const time = new Date(timestamp);
  return time.getHours() * 60 + time.getMinutes();
}

export const clampToDay = (timestamp: number, low: number, high: number): number =>
  Math.max(Math.min(timestamp, high), low);

/** How long a recorded stretch lasted. */
export const sessionDuration = ({
  duration,
  startTime,
  endTime,
}: Partial<TimeRange> & { duration?: number }): number =>
  duration || Math.max(0, (endTime ?? 0) - (startTime ?? 0));

export const overlapMs = (one: TimeRange, other: TimeRange): number =>
  Math.max(0, Math.min(one.endTime, other.endTime) - Math.max(one.startTime, other.startTime));

/** The minutes that a time log of the suggestion gets. */
export const minutesToLog = ({
  editedDuration,
  duration,
}: Partial<Pick<SuggestedLog, 'editedDuration' | 'duration'>>): number =>
  Math.max(1, durationMsToMinutes(editedDuration ?? duration ?? 0));

const SAME_LENGTH_MS = 300_000;

/** Within five minutes, or within a quarter of the longer one. */
export function durationsRoughlyMatch(one: number, other: number): boolean {
  if (!(one > 0 && other > 0)) return false;
  return Math.abs(one - other) <= Math.max(SAME_LENGTH_MS, 0.25 * Math.max(one, other));
}

type Measured = Partial<
  Pick<
    SuggestedLog,
    | 'startTime'
    | 'endTime'
    | 'duration'
    | 'editedDuration'
    | 'originalStartTime'
    | 'originalEndTime'
    | 'appBreakdown'
  >
>;

/**
 * How long the apps were really in use, when a block or a suggestion that nobody changed spans a gap.
 */
export function activeMsIfGapped(suggestion: Measured | null | undefined): number | null {
  if (!suggestion || suggestion.editedDuration) return null;
  const { startTime = 0, endTime = 0, originalStartTime, originalEndTime } = suggestion;
  const wasMoved =
    originalStartTime && (startTime !== originalStartTime || endTime !== originalEndTime);
  if (wasMoved) return null;
  const span = suggestion.duration || endTime - startTime;
  const breakdown = Array.isArray(suggestion.appBreakdown) ? suggestion.appBreakdown : [];
  const active = breakdown.reduce((sum, { duration }) => sum + (duration || 0), 0);
  return active > 0 && span > 0 && span - active >= 60_000 ? active : null;
}

/** Made once, since that takes as long as a hundred texts, and not before a page has shown itself. */
let clock: Intl.DateTimeFormat | undefined;

/** "09:05", on a 24-hour clock. */
export function formatTime(timestamp: number | null | undefined): string {
  if (!timestamp) return '';
  clock ??= new Intl.DateTimeFormat(undefined, {
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
    timeZone: 'UTC',
  });
  // The minutes that it is given are local ones.
  return clock.format(timestampToMinuteOfDay(timestamp) * 60_000);
}

export const formatTimeRange = (start?: number | null, end?: number | null): string =>
  `${formatTime(start)} – ${formatTime(end)}`;

/** As prompts for the AI name durations: "45s", "0:07". */
export function formatPromptDuration(duration: number): string {
  const seconds = Math.max(0, Math.round(duration / 1000));
  if (seconds < 60) return `${seconds}s`;
  const minutes = Math.floor(seconds / 60);
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`;
}

export const MAX_RANGE_MS = 86_400_000;

/** Null for a range that can't be one stretch of a person's work. */
export function normalizeRange(
  startMs: unknown,
  endMs: unknown,
): { startMs: number; endMs: number } | null {
  if (typeof startMs !== 'number' || typeof endMs !== 'number') return null;
  const isSound = startMs > 0 && endMs > startMs && endMs - startMs <= MAX_RANGE_MS;
  return isSound ? { startMs, endMs } : null;
}

export const generateId = (now = Date.now()): string =>
  `${now}-${Math.random().toString(36).slice(2, 11)}`;
