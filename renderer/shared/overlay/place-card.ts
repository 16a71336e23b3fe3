import type { MenuOverlayPayload } from '@common/bridge/overlays';

interface Size {
  width: number;
  height: number;
}

/** Between the card and the page's edges. */
const EDGE = 8;
/** Between the button that opened the card and the card. */
const GAP = 6;

/** Below the anchor, or as near to it as the page allows. */
export function placeCard(
  anchor: MenuOverlayPayload['anchor'],
  card: Size,
  page: Size,
): { left: number; top: number } {
  const left = anchor.align === 'right' ? anchor.x - card.width : anchor.x;
  return {
    left: Math.min(Math.max(left, EDGE), Math.max(page.width - card.width - EDGE, EDGE)),
    top: Math.min(Math.max(anchor.y, 0) + GAP, Math.max(page.height - card.height - EDGE, EDGE)),
  };
}
