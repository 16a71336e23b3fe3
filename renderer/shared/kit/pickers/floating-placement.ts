interface Size {
  width: number;
  height: number;
}

/** Edges in window coordinates, as `getBoundingClientRect` gives them. */
interface AnchorBox {
  top: number;
  right: number;
  bottom: number;
  left: number;
  width: number;
}

interface LayerPlace {
  left: number;
  top: number;
  /** Up from the window's lower edge: this edge stays in its place when the height changes, not `top`. */
  bottom?: number;
  /** The content's own width when left out. */
  width?: number;
  /** The height that the layer can have there; by default that of the larger side of its anchor. */
  room?: number;
}

/** Says where a layer stands. Its size is 0 until it is drawn, and the rule is asked again then. */
export type PlaceLayer = (anchor: AnchorBox, layer: Size, page: Size) => LayerPlace;

/** Between a layer and the window's edges. */
const EDGE = 8;

const within = (value: number, space: number) => Math.max(EDGE, Math.min(value, space - EDGE));

/** The height that a layer can have on the larger side of its anchor. */
export function roomBeside(anchor: AnchorBox, page: Size, gap = EDGE): number {
  return Math.max(anchor.top, page.height - anchor.bottom) - gap - EDGE;
}

/**
 * Below the anchor, and above it when the layer fits only there. One that is too high for both sides
 * covers its anchor rather than leave the window.
 */
export function placeBeside({ gap = 4, isAsWide = false } = {}): PlaceLayer {
  return (anchor, layer, page) => {
    const below = page.height - anchor.bottom - gap - EDGE;
    let top = anchor.bottom + gap;
    if (layer.height > roomBeside(anchor, page, gap)) {
      top = within(top, page.height - layer.height);
    } else if (layer.height > below) {
      top = anchor.top - gap - layer.height;
    }
    if (isAsWide) return { left: anchor.left, top, width: anchor.width };
    return { left: within(anchor.left, page.width - layer.width), top };
  };
}

export const placeInWindow = placeBeside({ gap: 8 });
