import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { getLocalDayBounds } from '@common/time/local-day';
import { computed, type ComputedRef } from 'vue';
import type { CalendarEntry } from '../calendar/records';
import { DAY_MS } from '../calendar/all-day';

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

export interface TimelineGeometry {
  /** `dayStartTs`: local midnight, null without a day. */
  dayBounds: ComputedRef<{ startHour: number; endHour: number; dayStartTs: number | null }>;
  firstActivityTs: ComputedRef<number | null>;
  startHour: number;
  endHour: number;
  visibleHours: readonly number[];
  canvasHeight: number;
  hourToY(hour: number): number;
  /** Times outside the day lie outside the canvas. */
  tsToY(timestamp: number): number;
  yToTs(y: number): number | null;
  /** Where the card of an entry stands: a pixel less at both ends keeps neighbours apart. */
  cardBox(entry: Pick<CalendarEntry, 'startTime' | 'duration'>): { top: number; height: number };
}

/** Where times stand on the canvas of a day, in pixels. */
export function useTimelineGeometry(inputs: GeometryInputs): TimelineGeometry {
  const { selectedDate, workBlocks, calendarEvents } = inputs;
  const dayStartTs = computed(() =>
    selectedDate() ? getLocalDayBounds(selectedDate()).dayStartTs : null,
  );
  const dayBounds = computed(() => ({
    startHour: START_HOUR,
    endHour: END_HOUR,
    dayStartTs: dayStartTs.value,
  }));

  const firstActivityTs = computed(() => {
    const start = dayStartTs.value;
    if (start === null) return null;
    const onCanvas = calendarEvents().filter(({ inAllDayStrip }) => !inAllDayStrip);
    const times = [...workBlocks(), ...onCanvas]
      .map(({ startTime }) => startTime)
      .filter((time) => time >= start && time < start + DAY_MS);
    return times.length ? Math.min(...times) : null;
  });

  function tsToY(timestamp: number): number {
    if (dayStartTs.value === null) return CANVAS_PAD_PX;
    return CANVAS_PAD_PX + ((timestamp - dayStartTs.value) / MINUTE_MS) * PX_PER_MINUTE;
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
    yToTs(y) {
      if (dayStartTs.value === null) return null;
      return dayStartTs.value + ((y - CANVAS_PAD_PX) / PX_PER_MINUTE) * MINUTE_MS;
    },
    cardBox: ({ startTime, duration }) => ({
      top: tsToY(startTime) + 1,
      height: Math.max((duration / MINUTE_MS) * PX_PER_MINUTE - 2, LEAST_CARD_PX),
    }),
  };
}
