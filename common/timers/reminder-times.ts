import type { ReminderSettings } from '../settings/records';
import { addDays } from '../time/days';
import { localDateKey } from './totals';
import { parseTimeOfDay } from './working-hours';

/** Minutes that people choose from. */
export const INTERVAL_CHOICES = [15, 30, 45, 60, 90] as const;
export const NOTHING_TRACKED_CHOICES = [30, 60, 90, 120] as const;

/** So long after its time a reminder still tells something: the app may have started late. */
export const NOTHING_TRACKED_GRACE_MS = 30 * 60_000;

const DAYS_AHEAD = 21;
/** An interval longer than every working day never fits. */
const MAX_STEPS = 44;
const MINUTE = 60_000;

type Schedule = Pick<ReminderSettings, 'startTime' | 'endTime' | 'daysOfWeek'>;
/** By day key. */
export type DayOffTest = (dayKey: string) => boolean;

/** The working hours of one day, in milliseconds; the end is no part of them. */
interface WorkingWindow {
  dayKey: string;
  start: number;
  end: number;
}

const neverOff: DayOffTest = () => false;

function windowOf(day: Date, schedule: Schedule, isDayOff: DayOffTest): WorkingWindow | null {
  const dayKey = localDateKey(day);
  const [start, end] = [parseTimeOfDay(schedule.startTime), parseTimeOfDay(schedule.endTime)];
  const isWorkingDay = schedule.daysOfWeek.includes(day.getDay()) && !isDayOff(dayKey);
  if (!isWorkingDay || start === null || end === null) return null;
  const at = (minutes: number): number =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, minutes).getTime();
  return { dayKey, start: at(start), end: at(end) };
}

function* windowsFrom(instant: number, schedule: Schedule, isDayOff: DayOffTest) {
  const first = new Date(instant);
  for (let days = 0; days <= DAYS_AHEAD; days += 1) {
    const window = windowOf(addDays(first, days), schedule, isDayOff);
    if (window) yield window;
  }
}

export function isWithinWorkingHours(
  instant: number,
  schedule: Schedule,
  isDayOff: DayOffTest = neverOff,
): boolean {
  const window = windowOf(new Date(instant), schedule, isDayOff);
  return window !== null && instant >= window.start && instant < window.end;
}

/** When nobody has tracked for the interval, counted within working hours. */
export function nextStartReminderAt(
  lastActivity: number,
  schedule: Schedule & Pick<ReminderSettings, 'intervalMinutes'>,
  isDayOff: DayOffTest = neverOff,
): number | null {
  let anchor = lastActivity;
  for (let step = 0; step < MAX_STEPS; step += 1) {
    const candidate = anchor + schedule.intervalMinutes * MINUTE;
    const next = firstEndingAfter(candidate, schedule, isDayOff);
    if (!next) return null;
    if (anchor >= next.start) return candidate;
    anchor = next.start;
  }
  return null;
}

function firstEndingAfter(instant: number, schedule: Schedule, isDayOff: DayOffTest) {
  for (const window of windowsFrom(instant, schedule, isDayOff)) {
    if (window.end > instant) return window;
  }
  return null;
}

/** May lie a little in the past, and is due at once then. */
export function nextNothingTrackedAt(
  now: number,
  schedule: Schedule &
    Pick<ReminderSettings, 'nothingTrackedEnabled' | 'nothingTrackedAfterMinutes'>,
  firedDayKey: string | null = null,
  isDayOff: DayOffTest = neverOff,
): number | null {
  if (!schedule.nothingTrackedEnabled) return null;
  for (const { dayKey, start, end } of windowsFrom(now, schedule, isDayOff)) {
    const due = start + schedule.nothingTrackedAfterMinutes * MINUTE;
    if (due < end && dayKey !== firedDayKey && due >= now - NOTHING_TRACKED_GRACE_MS) return due;
  }
  return null;
}
