/** The panel's size comes from the layout of its page, so both read it here. In pixels. */
export const UPLOAD_TOAST = {
  WIDTH: 360,
  /** Around the rows. */
  GUTTER: 12,
  ROW_HEIGHT: 60,
  ROW_GAP: 8,
  /** Of the line that counts the rows that aren't shown. */
  MORE_HEIGHT: 28,
  MAX_ROWS: 3,
  /** To the edges of the screen's work area. */
  MARGIN: 4,
  /** How long a finished row stays, in milliseconds. */
  DONE_MS: 4000,
  LOCK_RECHECK_MS: 5000,
  IDLE_DESTROY_MS: 60_000,
} as const;
