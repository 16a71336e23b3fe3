import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { clockAt, getLocalDayBounds, whenClocksShow } from '@common/time/local-day';
import { computed, type ComputedRef } from 'vue';
import { DAY_MS } from '../calendar/all-day';
import type { CalendarEntry } from '../calendar/records';
import { clockSpan } from '../shared/clock-span';

/** Above the first hour and below the last. */
export const CANVAS_PAD_PX = 16;
export const PX_PER_MINUTE = 2;

const MINUTE_MS = 60_000;
const START_HOUR = 0;
const END_HOUR = 24;
const LEAST_HEIGHT_PX = 240;
const LEAST_CARD_PX = 4;

interface GeometryInputs {
  /** "YYYY-MM-DD"; empty for none. */
  selectedDate: () => string;
  workBlocks: () => readonly Pick<WorkBlock, 'startTime'>[];
  /** Everything that the Calendar column shows. */
  calendarEvents: () => readonly Pick<CalendarEntry, 'startTime' | 'inAllDayStrip'>[];
}

interface Box {
  top: number;
  height: number;
}

export interface TimelineGeometry {
  /** `dayStartTs`: when the day begins here, null without one. */
  dayBounds: ComputedRef<{ startHour: number; endHour: number; dayStartTs: number | null }>;
  firstActivityTs: ComputedRef<number | null>;
  startHour: number;
  endHour: number;
  visibleHours: readonly number[];
  canvasHeight: number;
  hourToY(hour: number): number;
  /** Times outside the day lie outside the canvas. */
  tsToY(timestamp: number): number;
  /** Where the clocks change, an end stands elsewhere than a start of the same time. */
  boxOf(startTs: number, endTs: number): Box;
  /** `near` tells which one is meant of two hours that the clocks show alike. */
  yToTs(y: number, near?: number): number | null;
  /** Where the card of an entry stands: a pixel less at both ends keeps neighbours apart. */
  cardBox(entry: Pick<CalendarEntry, 'startTime' | 'duration'>): Box;
}

/**
 * Where times stand on the canvas of a day, in pixels. It has the 24 hours of a clock, also on a day that
 * lasts shorter or longer.
 */
export function useTimelineGeometry(inputs: GeometryInputs): TimelineGeometry {
  const { selectedDate, workBlocks, calendarEvents } = inputs;
  const day = computed(() => (selectedDate() ? getLocalDayBounds(selectedDate()) : null));
  const midnight = computed(() => Date.parse(selectedDate()));
  const dayBounds = computed(() => ({
    startHour: START_HOUR,
    endHour: END_HOUR,
    dayStartTs: day.value?.dayStartTs ?? null,
  }));

  const firstActivityTs = computed(() => {
    if (!day.value) return null;
    const { dayStartTs, dayEndTs } = day.value;
    const onCanvas = calendarEvents().filter(({ inAllDayStrip }) => !inAllDayStrip);
    const times = [...workBlocks(), ...onCanvas]
      .map(({ startTime }) => startTime)
      .filter((time) => time >= dayStartTs && time < dayEndTs);
    return times.length ? Math.min(...times) : null;
  });

  const clockToY = (clock: number): number =>
    day.value
      ? CANVAS_PAD_PX + ((clock - midnight.value) / MINUTE_MS) * PX_PER_MINUTE
      : CANVAS_PAD_PX;
  const tsToY = (timestamp: number): number => clockToY(clockAt(timestamp));

  /** On any other day ten thousand sessions needn't ask what the clocks show. */
  const hasClockChange = computed(() => {
    if (!day.value) return false;
    const { dayStartTs, dayEndTs } = day.value;
    return clockAt(dayStartTs) !== midnight.value || dayEndTs - dayStartTs !== DAY_MS;
  });

  function boxOf(startTs: number, endTs: number): Box {
    const { from, length } = hasClockChange.value
      ? clockSpan(startTs, endTs)
      : {
          from: midnight.value + startTs - (day.value?.dayStartTs ?? 0),
          length: endTs - startTs,
        };
    return { top: clockToY(from), height: (length / MINUTE_MS) * PX_PER_MINUTE };
  }

  return {
    dayBounds,
    firstActivityTs,
    startHour: START_HOUR,
    endHour: END_HOUR,
    visibleHours: Array.from({ length: END_HOUR - START_HOUR + 1 }, (_, i) => START_HOUR + i),
    canvasHeight:
      Math.max(LEAST_HEIGHT_PX, (END_HOUR - START_HOUR) * 60 * PX_PER_MINUTE) + 2 * CANVAS_PAD_PX,
    hourToY: (hour) => CANVAS_PAD_PX + (hour - START_HOUR) * 60 * PX_PER_MINUTE,
    tsToY,
    boxOf,
    yToTs(y, near) {
      if (!day.value) return null;
      const sinceMidnight = Math.round(((y - CANVAS_PAD_PX) / PX_PER_MINUTE) * MINUTE_MS);
      return whenClocksShow(midnight.value + sinceMidnight, near);
    },
    cardBox({ startTime, duration }) {
      const { top, height } = boxOf(startTime, startTime + duration);
      return { top: top + 1, height: Math.max(height - 2, LEAST_CARD_PX) };
    },
  };
}
