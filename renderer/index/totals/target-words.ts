import { formatMinutes } from '@common/time/minutes-text';
import type { TargetTotals } from '@common/timers/records';
import type { SummaryPeriod } from './records';

/** What stands in place of a target that time off took away. */
export function offWord(totals: TargetTotals, period: SummaryPeriod): string | null {
  if (period === 'today') return totals.todayOff ? 'day off' : null;
  const isWeekOff = totals.weeklyTargetMinutes === 0 && totals.weeklyReductionMinutes > 0;
  return isWeekOff ? 'week off' : null;
}

export function noTargetNote(
  { todayUnavailableLabels: labels }: TargetTotals,
  period: SummaryPeriod,
): string {
  if (period === 'week') return 'No target this week.';
  return labels.length ? `No target today: ${labels.join(', ')}.` : 'No target today.';
}

/** "2h unavailable (Sick leave)"; null when the target is the normal one. */
export function reductionText(totals: TargetTotals, period: SummaryPeriod): string | null {
  const { dailyReductionMinutes, weeklyReductionMinutes, todayUnavailableLabels: labels } = totals;
  const reduction = period === 'today' ? dailyReductionMinutes : weeklyReductionMinutes;
  if (reduction <= 0) return null;
  const reasons = period === 'today' && labels.length ? ` (${labels.join(', ')})` : '';
  return `${formatMinutes(reduction)} unavailable${reasons}`;
}

/** All that the totals bar says, and why. */
export function totalsSentence(totals: TargetTotals): string {
  const { todayMinutes, weekMinutes, unloggedMinutes } = totals;
  const today = `Today ${formatMinutes(todayMinutes)} ${targetText(totals, 'today')}`;
  const week = `this week ${formatMinutes(weekMinutes)} ${targetText(totals, 'week')}`;
  const [todayLess, weekLess] = [reductionText(totals, 'today'), reductionText(totals, 'week')];
  return [
    `Logged to Lumivane. ${today}; ${week}.`,
    totals.todayOff && noTargetNote(totals, 'today'),
    !totals.todayOff && todayLess && `Today's target is reduced by ${todayLess}.`,
    weekLess && `This week's target is reduced by ${weekLess}.`,
    unloggedMinutes > 0 && `Timers not yet logged: ${formatMinutes(unloggedMinutes)}.`,
    'Click for the time summary.',
  ]
    .filter(Boolean)
    .join(' ');
}

/** "of 7h 30m" or "(day off)". */
export function targetText(totals: TargetTotals, period: SummaryPeriod): string {
  const { dailyTargetMinutes, weeklyTargetMinutes } = totals;
  const off = offWord(totals, period);
  if (off) return `(${off})`;
  return `of ${formatMinutes(period === 'today' ? dailyTargetMinutes : weeklyTargetMinutes)}`;
}
