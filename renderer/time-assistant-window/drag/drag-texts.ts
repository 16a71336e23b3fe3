import { formatDurationMs } from '@common/time/minutes-text';
import { shortStartLabel } from '@common/time-logging/timelog-edits';
import type { DraggedTimes } from './drag-times';
import type { DragKind } from './records';

/** "9:00 AM – 10:30 AM (1h 30m)". */
export const rangeLabel = (startTs: number, endTs: number): string =>
  `${shortStartLabel(startTs)} – ${shortStartLabel(endTs)} (${formatDurationMs(endTs - startTs)})`;

export function successMessage(kind: DragKind, { startTs, endTs }: DraggedTimes): string {
  const start = shortStartLabel(startTs);
  return kind === 'move' ? `Moved to ${start}` : `Changed to ${start} – ${shortStartLabel(endTs)}`;
}
