import { getLocalDayBounds } from '@common/time/local-day';
import { formatTime } from '@common/time-assistant/recorded-time';
import { afterEach, expect, it, vi } from 'vitest';
import { shareAtTime, timeAtShare } from '../cards/blocks/split-point';
import { useTimelineGeometry, type TimelineGeometry } from './useTimelineGeometry';

const HOUR = 3_600_000;

afterEach(() => void vi.unstubAllEnvs());

function canvasOf(zone: string, day: string): TimelineGeometry {
  vi.stubEnv('TZ', zone);
  const none = { workBlocks: () => [], calendarEvents: () => [] };
  return useTimelineGeometry({ selectedDate: () => day, ...none });
}

it.each([
  ['Europe/Berlin', '2026-03-29'],
  ['Europe/Berlin', '2026-10-25'],
  ['America/Santiago', '2026-09-06'],
  ['America/Santiago', '2026-04-04'],
  ['Africa/Cairo', '2026-04-24'],
  ['Africa/Cairo', '2026-10-29'],
  ['Australia/Lord_Howe', '2026-10-04'],
  ['Australia/Lord_Howe', '2026-04-05'],
])('draws and reads all times at their hours in %s on %s', (zone, day) => {
  const { tsToY, yToTs, hourToY, boxOf, cardBox, canvasHeight } = canvasOf(zone, day);
  const { dayStartTs, dayEndTs } = getLocalDayBounds(day);
  for (let time = dayStartTs; time < dayEndTs; time += HOUR / 4) {
    const [hours = 0, minutes = 0] = formatTime(time).split(':').map(Number);
    expect(tsToY(time)).toBe(hourToY(hours + minutes / 60));
    expect(yToTs(tsToY(time), time)).toBe(time);
  }
  expect(boxOf(dayEndTs - HOUR / 2, dayEndTs)).toEqual({ top: hourToY(23.5), height: 60 });
  // What the neighbours of the day hold isn't on its canvas.
  const evening = cardBox({ startTime: dayStartTs - HOUR / 2, duration: HOUR / 2 });
  expect(evening.top + evening.height).toBeLessThanOrEqual(hourToY(0));
  expect(tsToY(dayEndTs)).toBeGreaterThanOrEqual(canvasHeight - hourToY(0));
});

it('ends at the old time what ends as the clocks change, and begins at the new one', () => {
  const { boxOf, hourToY, yToTs } = canvasOf('Europe/Berlin', '2026-03-29');
  const change = Date.parse('2026-03-29T01:00Z');
  expect(boxOf(change - HOUR, change)).toEqual({ top: hourToY(1), height: 120 });
  expect(boxOf(change, change + HOUR)).toEqual({ top: hourToY(3), height: 120 });
  expect([2, 2.5, 3].map((hour) => yToTs(hourToY(hour)))).toEqual([change, change, change]);
  const block = { startTime: change - HOUR, duration: 2 * HOUR };
  expect(timeAtShare(block, 5 / 6)).toBe(change + HOUR / 2);
  expect(shareAtTime(block, change + HOUR / 2)).toBeCloseTo(5 / 6);
});

it('takes a drawn time for as long as it looks where an hour comes twice', () => {
  const { yToTs, hourToY, boxOf } = canvasOf('Europe/Berlin', '2026-10-25');
  const end = yToTs(hourToY(3.5)) ?? NaN;
  expect(end - (yToTs(hourToY(2.5), end) ?? NaN)).toBe(HOUR);
  const second = Date.parse('2026-10-25T01:00Z');
  expect(boxOf(second - HOUR / 4, second + HOUR / 4).height).toBe(60);
});
