import type { ItemStatus } from '../calendar/records';
import type { TrackingState } from '../window/records';

/** At noon it is that day everywhere, also where the clock changes at midnight. */
const noonOf = (date: string): Date => new Date(`${date}T12:00:00`);

/** "Tuesday, March 4", as the person's language writes it. */
export function longDayText(date: string): string {
  return noonOf(date).toLocaleDateString(undefined, {
    weekday: 'long',
    month: 'long',
    day: 'numeric',
  });
}

/** "Mon, Mar 3". */
export function shortDayText(date: string): string {
  return noonOf(date).toLocaleDateString(undefined, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
  });
}

/** In place of a day that has neither activity nor calendar events. */
export function emptyDayText(
  date: string,
  { isToday, trackingState }: { isToday: boolean; trackingState: TrackingState },
): string {
  if (!isToday) return `Nothing was recorded on ${date ? longDayText(date) : 'this day'}.`;
  if (trackingState === 'paused') return 'Time Assistant is paused. Resume it to record activity.';
  const nothingYet = 'Nothing recorded yet today.';
  return trackingState === 'tracking'
    ? `${nothingYet} Suggestions appear here as you work.`
    : nothingYet;
}

const EMPTY_LISTS: Record<ItemStatus | 'all', string> = {
  pending: 'No pending suggestions',
  accepted: 'No suggestions ready to log',
  logged: 'Nothing logged yet',
  discarded: 'No hidden suggestions',
  all: 'No suggestions yet',
};

/** In place of a list that a filter or a search left empty. */
export function emptyListText(filter: ItemStatus | 'all', search = ''): string {
  return search.trim() ? 'Nothing matches your search' : (EMPTY_LISTS[filter] ?? 'No items');
}
