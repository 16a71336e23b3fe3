import { describeDays } from '../../time/describe-days';
import { getMidnightTs } from '../../time/local-day';
import type { GuessRule } from '../records/rules';
import { overlapMs, splitByMidnight } from '../recorded-time';

type Schedule = GuessRule['schedule'];

/** Minutes of a day. */
interface DayWindow {
  from: number;
  to: number;
}

const WHOLE_DAY: DayWindow = { from: 0, to: 1440 };

function minutesOf(time: string): number | null {
  const [, hours, minutes] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time) ?? [];
  return hours && minutes ? Number(hours) * 60 + Number(minutes) : null;
}

/** A time over midnight is the end and the beginning of each day. */
function windowsOf(schedule: Schedule): DayWindow[] {
  const from = minutesOf(schedule.from);
  const to = minutesOf(schedule.to);
  if (from === null || to === null || from === to) return [WHOLE_DAY];
  if (to > from) return [{ from, to }];
  return [
    { from, to: WHOLE_DAY.to },
    { from: WHOLE_DAY.from, to },
  ];
}

const daysOf = ({ days }: Schedule): readonly number[] =>
  days.length > 0 ? days : [0, 1, 2, 3, 4, 5, 6];

/** How much of a span lies in the schedule, on the computer's own clock. */
export function scheduledMs(schedule: Schedule, start: number, end: number): number {
  const windows = windowsOf(schedule);
  if (schedule.days.length === 0 && windows[0] === WHOLE_DAY) return Math.max(0, end - start);
  const days = daysOf(schedule);
  let scheduled = 0;
  for (const piece of splitByMidnight(start, end)) {
    const midnight = getMidnightTs(piece.date);
    if (!days.includes(new Date(midnight).getDay())) continue;
    for (const { from, to } of windows) {
      // The calendar finds the times, because the clock may change on that day.
      const startTime = new Date(midnight).setHours(0, from);
      scheduled += overlapMs(piece, { startTime, endTime: new Date(midnight).setHours(0, to) });
    }
  }
  return scheduled;
}

/** Whether the inner schedule never leaves the outer one. */
export function scheduleCovers(outer: Schedule, inner: Schedule): boolean {
  const outerWindows = windowsOf(outer);
  return (
    daysOf(inner).every((day) => daysOf(outer).includes(day)) &&
    windowsOf(inner).every(({ from, to }) =>
      outerWindows.some((window) => window.from <= from && to <= window.to),
    )
  );
}

export function schedulesOverlap(one: Schedule, other: Schedule): boolean {
  const otherWindows = windowsOf(other);
  return (
    daysOf(one).some((day) => daysOf(other).includes(day)) &&
    windowsOf(one).some(({ from, to }) =>
      otherWindows.some((window) => window.from < to && from < window.to),
    )
  );
}

/** "Mon–Fri, 09:00–17:00"; empty for any time. */
export function describeSchedule({ days, from, to }: Schedule): string {
  const times = from && to ? `${from}–${to}` : '';
  return [describeDays(days), times].filter(Boolean).join(', ');
}
