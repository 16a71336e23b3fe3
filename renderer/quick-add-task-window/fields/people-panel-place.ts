import type { PlaceLayer } from '@shared/kit/pickers/floating-placement';

const WIDTH = 320;
/** Between the panel and the window's edges. */
const EDGE = 10;
/** Below this height there is more to see beside the button. */
const LOWEST = 200;
/** Some people, with the search field and the chosen ones above them. */
const SHORTEST = 256;

/** The people panel stands below its button, or beside it where the window ends soon. */
export const placePeoplePanel: PlaceLayer = (anchor, layer, page) => {
  const below = page.height - anchor.bottom - 20;
  if (below >= LOWEST) {
    const fits = anchor.left + WIDTH <= page.width;
    const left = fits ? anchor.left : Math.max(EDGE, page.width - WIDTH - EDGE);
    return { left, top: anchor.bottom + 8, room: below };
  }
  const fits = anchor.right + 8 + WIDTH <= page.width;
  return {
    left: fits ? anchor.right + 8 : Math.max(EDGE, anchor.left - WIDTH - 8),
    // A button at the window's very end leaves no height: the panel begins above it.
    top: Math.max(EDGE, Math.min(anchor.top, page.height - layer.height - EDGE)),
    room: Math.max(SHORTEST, page.height - anchor.top - 20),
  };
};
