import { recordOf } from '../../shared/day-item';
import type { Timelog } from '../../window/records';
import type { SuggestionListItem } from '../useSuggestionList';

const MINUTE_MS = 60_000;

/** How much of the day is done. Lengths in milliseconds. */
export interface DayTotals {
  logged: number;
  tracked: number;
  /** Of the items that are ready, and of those without a project. */
  ready: number;
  pending: number;
  pendingCount: number;
  /** Of the tracked time; together more than 100 when more was logged than tracked. */
  loggedPercent: number;
  readyPercent: number;
}

function lengthOf(item: SuggestionListItem): number {
  const { duration, startTime, endTime } = recordOf(item);
  return duration || Math.max(0, (endTime || 0) - (startTime || 0));
}

export function dayTotals(
  items: readonly SuggestionListItem[],
  timelogs: readonly Pick<Timelog, 'minutes'>[],
  tracked: number,
): DayTotals {
  const sumOf = (status: SuggestionListItem['status']): number =>
    items.reduce((sum, item) => (item.status === status ? sum + lengthOf(item) : sum), 0);
  const percentOf = (part: number): number =>
    tracked > 0 ? Math.min(100, (part / tracked) * 100) : 0;

  const logged = timelogs.reduce((sum, { minutes }) => sum + minutes, 0) * MINUTE_MS;
  const ready = sumOf('accepted');
  return {
    logged,
    tracked,
    ready,
    pending: sumOf('pending'),
    pendingCount: items.filter(({ status }) => status === 'pending').length,
    loggedPercent: percentOf(logged),
    readyPercent: percentOf(ready),
  };
}
