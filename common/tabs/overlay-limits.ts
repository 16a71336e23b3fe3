/*
 * Limits of the tabbed window's toasts and downloads bubble, in pixels, milliseconds and characters.
 */

export const TOAST_OVERLAY = {
  /** Kept free around the stack for its shadows; part of the size that the page reports. */
  GUTTER: 12,
  /** To the right and bottom edges of the content area. */
  MARGIN: 4,
  /** Until the page has reported its size. */
  DEFAULT_WIDTH: 360,
  DEFAULT_HEIGHT: 72,
  MAX_WIDTH: 520,
  MAX_TOASTS: 3,
  MAX_MESSAGE_LENGTH: 300,
  MAX_ACTION_LABEL_LENGTH: 40,
  DEFAULT_DURATION_MS: 5000,
  MAX_DURATION_MS: 60_000,
  IDLE_DESTROY_MS: 60_000,
} as const;

export const DOWNLOADS_OVERLAY = {
  GUTTER: 12,
  MARGIN: 4,
  DEFAULT_WIDTH: 384,
  DEFAULT_HEIGHT: 108,
  MAX_ROWS: 4,
  CARD_HEIGHT: 84,
  CARD_GAP: 8,
  /** The "More downloads" line with its gap. */
  MORE_HEIGHT: 36,
  /** A bubble dropped this near to its docked place docks again. */
  SNAP_DISTANCE: 12,
  /** Progress reaches the page at most this often. */
  UPDATE_MS: 250,
  DONE_MS: 8000,
  FAILED_MS: 15_000,
  IDLE_DESTROY_MS: 60_000,
  MAX_NAME_LENGTH: 200,
} as const;

/** How many download cards a content area of this height shows. */
export function rowsThatFit(height: number): number {
  const { GUTTER, MORE_HEIGHT, CARD_GAP, CARD_HEIGHT, MAX_ROWS } = DOWNLOADS_OVERLAY;
  const room = height - 2 * GUTTER - MORE_HEIGHT + CARD_GAP;
  return Math.min(Math.max(Math.floor(room / (CARD_HEIGHT + CARD_GAP)), 1), MAX_ROWS);
}
