/** Pixels; a row's details add their own height below it. */
export const LOG_ROW_HEIGHT = 24;

/** The heights of open details, by the row they stand under. */
export type OpenHeights = ReadonlyMap<number, number>;

export function topOf(row: number, open: OpenHeights): number {
  let top = row * LOG_ROW_HEIGHT;
  for (const [openRow, height] of open) if (openRow < row) top += height;
  return top;
}

/** The last row that begins at or above the place. */
function rowAt(place: number, count: number, open: OpenHeights): number {
  let [low, high] = [0, Math.max(count - 1, 0)];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (topOf(middle, open) <= place) low = middle;
    else high = middle - 1;
  }
  return low;
}

interface View {
  scrollTop: number;
  height: number;
  count: number;
  open: OpenHeights;
}

/** The rows in view and some beyond, so that scrolling doesn't run into blanks. */
export function drawnRows({ scrollTop, height, count, open }: View): {
  first: number;
  end: number;
} {
  const beyond = 10;
  const first = Math.max(rowAt(scrollTop, count, open) - beyond, 0);
  const end = Math.min(rowAt(scrollTop + height, count, open) + 1 + beyond, count);
  return { first, end };
}
