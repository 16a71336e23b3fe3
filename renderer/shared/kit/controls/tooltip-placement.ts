export type TooltipPosition =
  | 'top'
  | 'bottom'
  | 'left'
  | 'right'
  | 'top-right'
  | 'top-left'
  | 'bottom-right'
  | 'bottom-left'
  | 'bottom-start';

interface Size {
  width: number;
  height: number;
}

interface AnchorBox extends Size {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** Between the anchor and the tooltip. */
const GAP = 8;
/** Between the tooltip and the window's edges. */
const EDGE = 8;

/** Shifts apply to the positions that stand on a corner or middle of the anchor, not on its far side. */
function wantedLeft(position: TooltipPosition, anchor: AnchorBox, width: number, shift: number) {
  switch (position) {
    case 'left':
      return anchor.left - width - GAP;
    case 'top-left':
    case 'bottom-left':
      return anchor.left - width;
    case 'right':
      return anchor.right + GAP + shift;
    case 'top-right':
    case 'bottom-right':
      return anchor.right + shift;
    case 'bottom-start':
      return anchor.left + shift;
    default:
      return anchor.left + anchor.width / 2 - width / 2 + shift;
  }
}

function wantedTop(position: TooltipPosition, anchor: AnchorBox, height: number, shift: number) {
  if (position.startsWith('top')) return anchor.top - height - GAP;
  if (position.startsWith('bottom')) return anchor.bottom + GAP + shift;
  return anchor.top + anchor.height / 2 - height / 2;
}

/** The tooltip's top left corner, in window coordinates. */
export function placeTooltip(
  position: TooltipPosition,
  anchor: AnchorBox,
  { width, height }: Size,
  page: Size,
  shift = { x: 0, y: 0 },
): { left: number; top: number } {
  let left = wantedLeft(position, anchor, width, shift.x);
  if (left < EDGE) left = EDGE;
  else if (left + width > page.width - EDGE) left = page.width - width - EDGE;

  let top = wantedTop(position, anchor, height, shift.y);
  if (top < EDGE) top = anchor.bottom + GAP;
  else if (top + height > page.height - EDGE) top = anchor.top - height - GAP;
  return { left, top: Math.max(EDGE, Math.min(top, page.height - height - EDGE)) };
}
