import type { PlaceLayer } from '../pickers/floating-placement';

/** Between the pointer and the menu. */
const OFFSET = 2;
/** Between the menu and the window's edges. */
const EDGE = 8;

/** After the point where there is room, else before it, else on the side with more of it. */
function placeAlong(point: number, length: number, space: number): number {
  const needed = length + OFFSET + EDGE;
  const after = space - point;
  const goesAfter = after >= needed || (point < needed && after > point);
  const wanted = goesAfter ? point + OFFSET : point - length - OFFSET;
  return Math.max(EDGE, Math.min(wanted, space - length - EDGE));
}

/** A menu beside the point where it was asked for. */
export const placeMenu: PlaceLayer = (point, menu, page) => ({
  left: placeAlong(point.left, menu.width, page.width),
  top: placeAlong(point.top, menu.height, page.height),
});
