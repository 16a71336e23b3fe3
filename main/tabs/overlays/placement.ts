import type { ContentSize, MenuOverlayPayload, Point } from '@common/bridge/overlays';
import { DOWNLOADS_OVERLAY, TOAST_OVERLAY } from '@common/tabs/overlay-limits';
import type { Rectangle } from 'electron';

/*
 * Where the overlays go that don't fill the content area, in pixels of the window's content.
 */

export interface ContentArea {
  width: number;
  height: number;
  /** Where the strip ends. */
  top: number;
  /** How far the content reaches past the right edge of its display. */
  rightInset: number;
}

const within = (value: number, least: number, most: number): number =>
  Math.max(least, Math.min(value, most));

const rounded = ({ x, y, width, height }: Rectangle): Rectangle => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.round(width),
  height: Math.round(height),
});

/** A size that a page reported; null when it is none. */
export function toViewSize({ width, height }: ContentSize): ContentSize | null {
  const isSize = width > 0 && height > 0 && Number.isFinite(width + height);
  return isSize ? { width: Math.ceil(width), height: Math.ceil(height) } : null;
}

/** In the lower right corner, above whatever takes the lowest `bottomInset` pixels. */
export function placeToasts(area: ContentArea, size: ContentSize, bottomInset: number): Rectangle {
  const { MARGIN, MAX_WIDTH } = TOAST_OVERLAY;
  const right = area.width - area.rightInset - MARGIN;
  const room = area.height - area.top - MARGIN;
  // Without room for both, the toasts cover the rest.
  const bottom = Math.min(bottomInset, Math.max(room - size.height, 0));
  const width = Math.min(size.width, Math.max(Math.min(MAX_WIDTH, right), 1));
  const height = Math.min(size.height, Math.max(room - bottom, 1));
  return rounded({
    x: Math.max(right - width, 0),
    y: Math.max(area.height - MARGIN - bottom - height, area.top),
    width,
    height,
  });
}

/** From the right and bottom edges of the content to those of the bubble. */
export interface BubbleAnchor {
  right: number;
  bottom: number;
}

/** Docked in the lower right corner without an anchor; always inside the content area. */
export function placeBubble(
  area: ContentArea,
  size: ContentSize,
  anchor: BubbleAnchor | null,
): Rectangle {
  const { MARGIN } = DOWNLOADS_OVERLAY;
  const { right, bottom } = anchor ?? { right: area.rightInset + MARGIN, bottom: MARGIN };
  const width = Math.max(Math.min(size.width, area.width - area.rightInset), 1);
  const height = Math.max(Math.min(size.height, area.height - area.top), 1);
  const mostX = Math.max(area.width - area.rightInset - width, 0);
  const mostY = Math.max(area.height - height, area.top);
  return rounded({
    x: within(area.width - right - width, 0, mostX),
    y: within(area.height - bottom - height, area.top, mostY),
    width,
    height,
  });
}

/** About where the palette shows in its page, with a long list. */
export const paletteCard = ({ width }: ContentSize): Rectangle => ({
  x: width / 2 - 300,
  y: 48,
  width: 600,
  height: 500,
});

const MENU_SIZE = { width: 240, height: 300 };

/** About where a menu shows in its page: below the button that opened it. */
export function menuCard(
  { x, y, align }: MenuOverlayPayload['anchor'],
  page: ContentSize,
): Rectangle {
  const left = align === 'right' ? x - MENU_SIZE.width : x;
  return { x: within(left, 0, page.width - MENU_SIZE.width), y, ...MENU_SIZE };
}

/** Around the bar, for its shadow. */
const FIND_BAR_PADDING = 12;
const FIND_BAR_WIDTH = 420;
const FIND_BAR_HEIGHT = 48;
const FIND_BAR_MARGIN = 16;

/** In the upper right corner until the user has dragged it; always inside the content area. */
export function placeFindBar(area: ContentArea, dragged: Point | null): Rectangle {
  const around = 2 * FIND_BAR_PADDING;
  const room = Math.max(area.width - 2 * FIND_BAR_MARGIN - around, 1);
  const width = Math.min(FIND_BAR_WIDTH, room) + around;
  const height = FIND_BAR_HEIGHT + around;
  const right = area.width - area.rightInset;
  const { x, y } = dragged ?? {
    x: right - FIND_BAR_MARGIN + FIND_BAR_PADDING - width,
    y: area.top,
  };
  return rounded({
    x: within(x, 0, Math.max(right - width, 0)),
    y: within(y, area.top, Math.max(area.height - height, area.top)),
    width,
    height,
  });
}
