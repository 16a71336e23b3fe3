/** A pointer that only crosses the column opens nothing. */
export const DETAILS_DELAY_MS = 300;
