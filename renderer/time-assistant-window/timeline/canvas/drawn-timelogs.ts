import { isIdSet } from '@common/service/ids';
import type { CalendarEntry } from '../../calendar/records';
import type { TimelogDrag } from '../../drag/useTimelogDrag';
import type { DrawnTimelog, Timelog } from '../../window/records';

const MINUTE_MS = 60_000;

/** Logged time where it is being dragged to, or was a moment ago, and with the calendar it is from. */
export function drawnTimelogs(
  timelogs: readonly Timelog[],
  calendarEvents: readonly CalendarEntry[],
  { drag, overrides }: Pick<TimelogDrag, 'drag' | 'overrides'>,
): DrawnTimelog[] {
  const calendarTypes = new Map(
    calendarEvents
      .filter(({ timelog }) => isIdSet(timelog?.id))
      .map(({ timelog, calendarType }) => [String(timelog?.id), calendarType]),
  );
  return timelogs.map((timelog) => {
    const id = String(timelog.id);
    const moved = drag.value?.id === id ? drag.value : overrides.get(id);
    const calendarType = calendarTypes.get(id);
    if (!moved && !calendarType) return timelog;
    const minutes = moved?.minutes ?? timelog.minutes;
    return {
      ...timelog,
      ...(moved && { startTime: moved.startTs, endTime: moved.endTs }),
      minutes,
      duration: minutes * MINUTE_MS,
      calendarType,
    };
  });
}
