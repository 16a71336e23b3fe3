import type { LiveTimer } from '@common/timers/records';

const LEVELS_IN_HOURS = [8];

/** The highest level that was already told of, by timer id. */
export type ToldLevels = Readonly<Record<string, number>>;

/** Which timers have run so long that the person should hear of it, once for each run. */
export function findLongRunning(
  timers: readonly Pick<LiveTimer, '_id' | 'name' | 'time' | 'active'>[],
  told: ToldLevels,
): { alerts: { name: string; hours: number }[]; told: ToldLevels } {
  const alerts: { name: string; hours: number }[] = [];
  const nowTold: Record<string, number> = {};
  for (const { _id, name, time, active } of timers) {
    const hours = active ? time / 3600 : 0;
    const before = told[_id] ?? 0;
    const stillTold = hours < before ? 0 : before;
    const reached = LEVELS_IN_HOURS.filter((level) => level <= hours && level > stillTold).at(-1);
    if (reached) alerts.push({ name, hours: Math.floor(hours) });
    const level = reached ?? stillTold;
    if (level) nowTold[_id] = level;
  }
  return { alerts, told: nowTold };
}
