import type { ServiceId } from '../service/ids';
import { getMidnightTs, isLocalDay, tsToLocalDateStr } from '../time/local-day';
import { timelogRange } from '../time-logging/timelog-range';
import type { DayTarget, TargetTotals, UnavailableDay } from './records';
import { isFullDayOff, reducedDailyTarget } from './time-off';

export const DEFAULT_DAILY_TARGET_MINUTES = 450;
export const WORKING_DAYS_PER_WEEK = 5;
/** Monday. */
export const DEFAULT_WEEK_STARTS_ON = 1;
/** This week and the next. */
export const UNAVAILABLE_RANGE_DAYS = 14;

type Instant = Date | number;

/** Time off by day key; days without any are left out. */
export type UnavailableByDate = Readonly<Record<string, UnavailableDay>>;

export function localDateKey(instant: Instant): string {
  return tsToLocalDateStr(Number(instant));
}

/** Local midnight of the latest given weekday, 0 being Sunday, that is not after the instant. */
export function startOfLocalWeek(instant: Instant, weekStartsOn = DEFAULT_WEEK_STARTS_ON): Date {
  const day = new Date(instant);
  return midnightOf(day, -((day.getDay() - weekStartsOn + 7) % 7));
}

/** Of the local day that lies some days after a date. Where clocks change at midnight, that is 1:00. */
function midnightOf(date: Date, daysLater = 0): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater);
}

export function getTotalsRange(now: Instant, weekStartsOn = DEFAULT_WEEK_STARTS_ON) {
  const today = new Date(now);
  const weekStart = startOfLocalWeek(now, weekStartsOn);
  return {
    dayStart: midnightOf(today),
    dayEnd: midnightOf(today, 1),
    weekStart,
    weekEnd: midnightOf(weekStart, 7),
    todayKey: localDateKey(now),
  };
}

/** What the service is asked for a week's time logs. */
export function buildTimelogQuery(
  now: Instant,
  userIds: ServiceId | readonly ServiceId[],
  weekStartsOn = DEFAULT_WEEK_STARTS_ON,
) {
  const { weekStart, weekEnd } = getTotalsRange(now, weekStartsOn);
  return {
    ...timelogRange(weekStart, weekEnd),
    assignedToUserIds: userIds,
    useFallbackMethod: true,
    orderBy: 'date',
    orderMode: 'asc',
    pageSize: 500,
  };
}

/** A time log as far as totals read it. */
export interface TotalledTimelog {
  timeLogged?: string | null;
  /** In place of a missing `timeLogged`. */
  date?: string | null;
  hasStartTime?: boolean;
  minutes?: unknown;
}

export function summarizeTimelogs(
  timelogs: readonly TotalledTimelog[] | null | undefined,
  now: Instant,
  weekStartsOn = DEFAULT_WEEK_STARTS_ON,
): { todayMinutes: number; weekMinutes: number } {
  const { dayStart, dayEnd, weekStart, weekEnd } = getTotalsRange(now, weekStartsOn);
  const sums = { todayMinutes: 0, weekMinutes: 0 };
  for (const timelog of timelogs ?? []) {
    const logged = loggedAt(timelog);
    const spent = Number(timelog.minutes);
    if (!Number.isFinite(spent) || !(logged >= +weekStart && logged < +weekEnd)) continue;
    sums.weekMinutes += spent;
    if (logged >= +dayStart && logged < +dayEnd) sums.todayMinutes += spent;
  }
  return sums;
}

/**
 * When a time log counts. Without a start time it only has a day: the service's own time for it is
 * midnight where the account is at home, which may be the evening before on this computer.
 */
export function loggedAt({ timeLogged, date, hasStartTime }: TotalledTimelog): number {
  const day = hasStartTime === false ? date?.slice(0, 10) : (timeLogged ?? date);
  return isLocalDay(day) ? getMidnightTs(day) : Date.parse(timeLogged ?? date ?? '');
}

/** The daily target as people set it, in hours. */
export function dailyTargetMinutesFromHours(hours: unknown): number {
  const given = Number(hours);
  if (!Number.isFinite(given) || given <= 0) return DEFAULT_DAILY_TARGET_MINUTES;
  return Math.round(Math.min(24, Math.max(0.5, given)) * 60);
}

/** The days whose time off is loaded. */
export function unavailableRange(now: Instant, weekStartsOn = DEFAULT_WEEK_STARTS_ON) {
  const dateKeys = dayKeysFrom(startOfLocalWeek(now, weekStartsOn), UNAVAILABLE_RANGE_DAYS);
  const [startDate = '', endDate = ''] = [dateKeys[0], dateKeys.at(-1)];
  return { rangeKey: startDate, startDate, endDate, dateKeys };
}

function dayKeysFrom(first: Date, count: number): string[] {
  return Array.from({ length: count }, (_, index) => localDateKey(midnightOf(first, index)));
}

interface ReducedTargetsQuestion {
  dailyTargetMinutes: number;
  /** Weekdays, 0 being Sunday. */
  workingDays: readonly number[];
  unavailableByDate: UnavailableByDate | null | undefined;
  now: Instant;
  weekStartsOn?: number;
}

/** The targets of this week after its time off. */
export function reducedTargets({
  dailyTargetMinutes,
  workingDays,
  unavailableByDate,
  now,
  weekStartsOn = DEFAULT_WEEK_STARTS_ON,
}: ReducedTargetsQuestion) {
  const weekStart = startOfLocalWeek(now, weekStartsOn);
  const days: Record<string, DayTarget> = {};
  let weeklyTargetMinutes = 0;
  for (const [index, key] of dayKeysFrom(weekStart, 7).entries()) {
    const day = unavailableByDate?.[key];
    const working = workingDays.includes((weekStartsOn + index) % 7);
    const targetMinutes = reducedDailyTarget(dailyTargetMinutes, day);
    if (working) weeklyTargetMinutes += targetMinutes;
    days[key] = {
      targetMinutes,
      unavailableMinutes: day?.minutes ?? 0,
      off: isFullDayOff(day, dailyTargetMinutes),
      labels: day?.labels ?? [],
      working,
    };
  }
  const today = unavailableByDate?.[localDateKey(now)];
  return {
    dailyTargetMinutes: reducedDailyTarget(dailyTargetMinutes, today),
    weeklyTargetMinutes,
    todayOff: isFullDayOff(today, dailyTargetMinutes),
    todayUnavailableMinutes: today?.minutes ?? 0,
    todayLabels: today?.labels ?? [],
    days,
  };
}

interface TotalsQuestion {
  todayMinutes: number;
  weekMinutes: number;
  /** On timers, not logged yet. */
  unloggedSeconds?: number;
  dailyTargetMinutes: number;
  /** Counts only without a list of working days. */
  workingDaysPerWeek?: number | null;
  /** Weekdays, 0 being Sunday. */
  workingDays?: readonly number[] | null;
  unavailableByDate?: UnavailableByDate | null;
  now?: Instant | null;
}

/** Time off lowers the targets when it, the working days and the time are known. */
export function buildTotals({
  todayMinutes,
  weekMinutes,
  unloggedSeconds = 0,
  dailyTargetMinutes,
  workingDaysPerWeek,
  workingDays = null,
  unavailableByDate = null,
  now = null,
}: TotalsQuestion): TargetTotals {
  const normalDaily = dailyTargetMinutes > 0 ? dailyTargetMinutes : DEFAULT_DAILY_TARGET_MINUTES;
  const weekdays = distinctWeekdays(workingDays);
  const normalWeekly = normalDaily * (weekdays.length || validDayCount(workingDaysPerWeek));
  const reduced =
    weekdays.length > 0 && unavailableByDate && now !== null && Number.isFinite(Number(now))
      ? reducedTargets({
          dailyTargetMinutes: normalDaily,
          workingDays: weekdays,
          unavailableByDate,
          now,
        })
      : null;
  const daily = reduced?.dailyTargetMinutes ?? normalDaily;
  const weekly = reduced?.weeklyTargetMinutes ?? normalWeekly;
  return {
    todayMinutes,
    weekMinutes,
    dailyTargetMinutes: daily,
    weeklyTargetMinutes: weekly,
    normalDailyTargetMinutes: normalDaily,
    normalWeeklyTargetMinutes: normalWeekly,
    dailyReductionMinutes: Math.max(0, normalDaily - daily),
    weeklyReductionMinutes: Math.max(0, normalWeekly - weekly),
    todayOff: reduced?.todayOff ?? false,
    todayUnavailableLabels: reduced?.todayLabels ?? [],
    dayTargets: reduced?.days ?? null,
    unloggedMinutes: Math.floor(Math.max(0, unloggedSeconds) / 60),
    todayFraction: fractionOf(todayMinutes, daily),
    weekFraction: fractionOf(weekMinutes, weekly),
  };
}

function distinctWeekdays(days: readonly number[] | null): number[] {
  const valid = Array.isArray(days) ? days : [];
  return [...new Set(valid.filter((day) => Number.isInteger(day) && day >= 0 && day <= 6))];
}

function validDayCount(count: number | null | undefined): number {
  const isValid = Number.isInteger(count) && Number(count) >= 1 && Number(count) <= 7;
  return isValid ? Number(count) : WORKING_DAYS_PER_WEEK;
}

const fractionOf = (minutes: number, target: number): number =>
  target > 0 ? Math.min(1, minutes / target) : 0;
