/** Dragged and drawn times stand on multiples of this, counted from midnight. */
export const SNAP_MINUTES = 5;
/** The shortest time that can be dragged or drawn. */
export const MIN_MINUTES = 5;
/** A pointer that travels less has clicked. */
export const DRAG_THRESHOLD_PX = 4;
/** How long a drag can be taken back from its toast. */
export const UNDO_MS = 8000;
