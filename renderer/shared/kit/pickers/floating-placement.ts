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

export interface LayerPlace {
  left: number;
  top: number;
  /** The content's own width when left out. */
  width?: number;
}

/** Says where a layer stands. Its size is 0 until it is drawn, and the rule is asked again then. */
export type PlaceLayer = (anchor: AnchorBox, layer: Size, page: Size) => LayerPlace;

/** Below the anchor whatever room is there. */
export const placeBelow: PlaceLayer = ({ left, bottom }) => ({ left, top: bottom + 4 });

/** Kept inside the window, and above the anchor when only there is more room. */
export const placeInWindow: PlaceLayer = (anchor, layer, page) => {
  const gap = 8;
  const edge = 8;
  const above = anchor.top;
  const below = page.height - anchor.bottom;
  const goesAbove = below < layer.height + gap + edge && above > below;
  return {
    left: Math.max(edge, Math.min(anchor.left, page.width - layer.width - edge)),
    top: goesAbove ? Math.max(edge, anchor.top - layer.height - gap) : anchor.bottom + gap,
  };
};
