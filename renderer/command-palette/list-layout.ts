import type { PaletteItem } from '@common/tabs/records';

/* Fixed heights, so that a list of thousands draws only what is in view. */
export const ROW_HEIGHT = 34;
export const HEADING_HEIGHT = 28;

export interface PlacedRow {
  item: PaletteItem;
  index: number;
  /** Pixels from the top of the list, below the row's own heading. */
  top: number;
  /** The group that begins with this row. */
  heading: string | null;
}

export function placeRows(items: readonly PaletteItem[], hasHeadings: boolean): PlacedRow[] {
  let top = 0;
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
  return last ? last.top + ROW_HEIGHT : 0;
}

/** The least scrolling that shows a row, with the heading that it begins. */
export function scrollToShow(
  { top, heading }: PlacedRow,
  view: { scrollTop: number; height: number },
): number {
  const start = heading === null ? top : top - HEADING_HEIGHT;
  return Math.min(start, Math.max(view.scrollTop, top + ROW_HEIGHT - view.height));
}
