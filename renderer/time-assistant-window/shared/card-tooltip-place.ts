/** Kept free between a tooltip and the window's edges. */
const EDGE = 8;
const BELOW = 6;
const BESIDE = 10;

interface Size {
  width: number;
  height: number;
}

type AnchorBox = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom' | 'width'>;

/** "below" stands in the middle under what is pointed at, "beside" to its right, level with its top. */
export type TooltipSide = 'below' | 'beside';

/** The top left corner, in window coordinates. */
export function placeCardTooltip(
  side: TooltipSide,
  anchor: AnchorBox,
  { width, height }: Size,
  page: Size,
): { left: number; top: number } {
  const farthestTop = page.height - height - EDGE;
  let left = anchor.right + BESIDE;
  let top = anchor.top;
  // Without room at the right it would lie over what is pointed at, and over the controls there.
  const leftwards = anchor.left - width - BESIDE;
  if (left + width > page.width - EDGE && leftwards >= EDGE) left = leftwards;
  if (side === 'below') {
    left = anchor.left + anchor.width / 2 - width / 2;
    top = anchor.bottom + BELOW;
    const above = anchor.top - height - BELOW;
    if (top > farthestTop && above >= EDGE) top = above;
  }
  return {
    left: Math.max(EDGE, Math.min(left, page.width - width - EDGE)),
    top: Math.max(EDGE, Math.min(top, farthestTop)),
  };
}
