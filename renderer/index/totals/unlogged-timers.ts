import type { LiveTimer } from '@common/timers/records';

/** A timer with time that isn't logged. */
export interface UnloggedTimerRow {
  id: string;
  label: string;
  project: string;
  minutes: number;
  running: boolean;
}

/** The running timer first, then those with the most time. */
export function unloggedTimerRows(
  timers: readonly Pick<LiveTimer, '_id' | 'name' | 'project' | 'active'>[],
  secondsOf: (id: string) => unknown,
): UnloggedTimerRow[] {
  return timers
    .map(({ _id, name, project, active }) => ({
      id: _id,
      label: name || 'Unnamed timer',
      project: project || '',
      minutes: Math.floor((Number(secondsOf(_id)) || 0) / 60),
      running: active,
    }))
    .filter(({ minutes }) => minutes >= 1)
    .sort(
      (one, other) => Number(other.running) - Number(one.running) || other.minutes - one.minutes,
    );
}
