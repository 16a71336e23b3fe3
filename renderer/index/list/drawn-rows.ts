import type { LiveTimer } from '@common/timers/records';

/** The time runs on without the row, which shows it from elsewhere. */
const isSame = (one: LiveTimer, other: LiveTimer): boolean =>
  (Object.keys(other) as (keyof LiveTimer)[]).every(
    (field) => field === 'time' || one[field] === other[field],
  );

export interface DrawnRow {
  /** Names the row's element. */
  key: number;
  /** A copy: the records themselves are changed in place. */
  timer: LiveTimer;
}

/**
 * The rows of these timers. One whose timer didn't change stays the same, so that it isn't drawn
 * again. A timer that comes into view takes the element of one that left: to make elements takes
 * longer than everything else that a scrolled frame or a key in the search needs.
 */
export function rowsOf(timers: readonly LiveTimer[], former: readonly DrawnRow[]): DrawnRow[] {
  const known = new Map(former.map((row) => [row.timer._id, row]));
  const wanted = new Set(timers.map(({ _id }) => _id));
  const free = former.filter(({ timer }) => !wanted.has(timer._id)).map(({ key }) => key);
  let unused = Math.max(-1, ...former.map(({ key }) => key)) + 1;
  return timers.map((timer) => {
    const row = known.get(timer._id);
    if (row && isSame(row.timer, timer)) return row;
    return { key: row?.key ?? free.shift() ?? unused++, timer: { ...timer } };
  });
}
