import type { PaletteItem } from '@common/tabs/records';

/* Fixed heights, so that a list of thousands draws only what is in view. */
export const ROW_HEIGHT = 34;
export const HEADING_HEIGHT = 28;
/** Above the first row and below the last; also kept around a row that is scrolled into view. */
const SPACE = 6;

interface PlacedRow {
  item: PaletteItem;
  index: number;
  /** Pixels from the top of the list, below the row's own heading. */
  top: number;
  /** The group that begins with this row. */
  heading: string | null;
}

export function placeRows(items: readonly PaletteItem[], hasHeadings: boolean): PlacedRow[] {
  let top = SPACE;
  return items.map((item, index) => {
    const begins = hasHeadings && item.group !== items[index - 1]?.group;
    if (begins) top += HEADING_HEIGHT;
    const row = { item, index, top, heading: begins ? item.group : null };
    top += ROW_HEIGHT;
    return row;
  });
}

export function heightOf(rows: readonly PlacedRow[]): number {
  const last = rows.at(-1);
  return last ? last.top + ROW_HEIGHT + SPACE : 0;
}

/** The least scrolling that shows a row, with the heading that it begins. */
export function scrollToShow(
  { top, heading }: PlacedRow,
  view: { scrollTop: number; height: number },
): number {
  const highest = top - (heading === null ? 0 : HEADING_HEIGHT) - SPACE;
  const lowest = top + ROW_HEIGHT + SPACE - view.height;
  return Math.min(highest, Math.max(lowest, view.scrollTop));
}
