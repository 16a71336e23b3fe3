import { placeBelow, placeInWindow, type PlaceLayer } from '../pickers/floating-placement';

const EDGE = 8;

/** A panel can't be scrolled: when it is taller than the room on either side, it covers its button. */
export const placeWholeInWindow: PlaceLayer = (anchor, layer, page) => {
  const { left, top } = placeInWindow(anchor, layer, page);
  return { left, top: Math.max(EDGE, Math.min(top, page.height - layer.height - EDGE)) };
};

/** Close below the button, unless the window's edge would cut the panel off. */
export const placeCloseBelow: PlaceLayer = (anchor, layer, page) => {
  const below = placeBelow(anchor, layer, page);
  const fits = below.left + layer.width <= page.width && below.top + layer.height <= page.height;
  return fits ? below : placeWholeInWindow(anchor, layer, page);
};
