import type { LiveTimer } from '@common/timers/records';

/** The time runs on without the row, which shows it from elsewhere. */
const isSame = (one: LiveTimer, other: LiveTimer): boolean =>
  (Object.keys(other) as (keyof LiveTimer)[]).every(
    (field) => field === 'time' || one[field] === other[field],
  );

/**
 * Copies of the timers, whose records are changed in place. One that didn't change stays the same
 * object, so that its row isn't drawn again.
 */
export function snapshotsOf(
  timers: readonly LiveTimer[],
  former: readonly LiveTimer[],
): LiveTimer[] {
  const known = new Map(former.map((timer) => [timer._id, timer]));
  return timers.map((timer) => {
    const snapshot = known.get(timer._id);
    return snapshot && isSame(snapshot, timer) ? snapshot : { ...timer };
  });
}
