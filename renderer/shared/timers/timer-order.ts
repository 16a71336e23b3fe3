import type { LiveTimer } from '@common/timers/records';
import { foldText } from '@common/values/fold-text';

export interface TimerOrder {
  searchText: string;
  sortCol: keyof LiveTimer;
  sortDesc: boolean;
}

/** The timers in the order of a column. */
export function sortTimers(
  timers: readonly LiveTimer[],
  { sortCol, sortDesc }: Pick<TimerOrder, 'sortCol' | 'sortDesc'>,
): LiveTimer[] {
  const keyOf = (timer: LiveTimer) => timer[sortCol] || '';
  const compare = NUMBER_COLUMNS.has(sortCol)
    ? (one: LiveTimer, other: LiveTimer) => Number(keyOf(one)) - Number(keyOf(other))
    : (one: LiveTimer, other: LiveTimer) => compareTexts(String(keyOf(one)), String(keyOf(other)));
  return timers.toSorted((one, other) => (sortDesc ? compare(other, one) : compare(one, other)));
}

/** The timers that hold the searched text. */
export function searchTimers(timers: readonly LiveTimer[], searchText: string): LiveTimer[] {
  const wanted = foldText(searchText);
  return timers.filter(({ name, project, company }) =>
    [name, project, company].some((text) => text && foldText(text).includes(wanted)),
  );
}

let collator: Intl.Collator | undefined;

/** The collator takes long to make, and most pages that load this order nothing. */
function compareTexts(one: string, other: string): number {
  collator ??= new Intl.Collator();
  return collator.compare(one, other);
}

const NUMBER_COLUMNS: ReadonlySet<keyof LiveTimer> = new Set(['time', 'estimateMins'] as const);

/** Hours, minutes and seconds of two digits at least. */
export function formatTime(seconds: number | null | undefined): string {
  if (!seconds) return '00:00:00';
  const parts = [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60), seconds % 60];
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}
