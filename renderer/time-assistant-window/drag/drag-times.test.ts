import { expect, it } from 'vitest';
import { computeDrag } from './drag-times';
import type { DragKind } from './records';

const dayStartTs = new Date(2027, 0, 5).getTime();
const at = (clock: string): number => {
  const [hour = 0, minute = 0] = clock.split(':').map(Number);
  return dayStartTs + (hour * 60 + minute) * 60_000;
};

it.each<[string, DragKind, string, number, number, string, string]>([
  ['snaps the time of day, not the way', 'move', '09:02', 60, 20, '09:10', '10:10'],
  ['stays where it is for less than a step', 'move', '09:02', 60, 4, '09:02', '10:02'],
  ['ends with the day', 'move', '22:30', 60, 400, '23:00', '24:00'],
  ['begins with the day', 'move', '00:30', 60, -400, '00:00', '01:00'],
  ['keeps a start that is no step', 'resize-bottom', '08:07', 60, 40, '08:07', '09:25'],
  ['keeps five minutes from below', 'resize-bottom', '09:00', 10, -400, '09:00', '09:05'],
  ['keeps five minutes from above', 'resize-top', '09:00', 60, 400, '09:55', '10:00'],
  ['grows no further than midnight', 'resize-top', '00:20', 10, -400, '00:00', '00:30'],
])('%s', (_case, kind, start, minutes, deltaPx, newStart, newEnd) => {
  const dragged = computeDrag({ kind, startTs: at(start), minutes, deltaPx, dayStartTs });
  expect(dragged).toEqual({
    startTs: at(newStart),
    endTs: at(newEnd),
    minutes: (at(newEnd) - at(newStart)) / 60_000,
  });
});
