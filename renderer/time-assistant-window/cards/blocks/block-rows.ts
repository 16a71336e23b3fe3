import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { cardSize } from '../../shared/card-layout';

/** Lower cards have no room for a line of text: they are colour alone. */
export const LEAST_TEXT_HEIGHT = 14;

/** In pixels, with the space below. */
const APP_LINE = 24;
const WINDOW_LINE = 18;
const SPAN_LINE = 22;
/** Title, "more" and the bar of shares. */
const REST = 52;

/** How many apps a card names in rows of their own. */
export function appRowCount(
  { backgroundSpans }: Pick<WorkBlock, 'backgroundSpans'>,
  height: number,
): number {
  const size = cardSize(height);
  if (size === 'large') return Math.max(1, Math.floor((height - REST) / 60));
  if (size !== 'medium') return 0;
  return Math.max(1, Math.floor((height - REST - backgroundSpans.length * SPAN_LINE) / 22));
}

/** How many windows there is room for at best. */
export const mostWindowLines = (height: number): number => Math.ceil(height / WINDOW_LINE);

/**
 * How many of its windows each app shows: they share what the rows leave free, one line after the
 * other, so that no app takes the room of the next.
 */
export function windowLineCounts(
  apps: readonly { inferredDuration?: number; subItems: readonly unknown[] }[],
  height: number,
): number[] {
  const appLines = apps.reduce(
    (sum, { inferredDuration }) => sum + APP_LINE + (inferredDuration ? WINDOW_LINE : 0),
    0,
  );
  let free = Math.floor((height - REST - appLines) / WINDOW_LINE);
  const counts = apps.map(() => 0);
  for (let line = 0; free > 0 && apps.some(({ subItems }) => subItems.length > line); line += 1) {
    apps.forEach(({ subItems }, index) => {
      if (subItems.length <= line || free <= 0) return;
      counts[index] = line + 1;
      free -= 1;
    });
  }
  return counts;
}
