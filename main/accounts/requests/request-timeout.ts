const MIN_REQUEST_TIMEOUT_MS = 5_000;
const MAX_REQUEST_TIMEOUT_MS = 120_000;

/** The time-out that a page asks for, held in its bounds; undefined leaves the default. */
export function clampRequestTimeout(asked: unknown): number | undefined {
  if (asked == null || asked === '') return undefined;
  const wanted = Math.round(Number(asked));
  if (!Number.isFinite(wanted)) return undefined;
  return Math.min(Math.max(wanted, MIN_REQUEST_TIMEOUT_MS), MAX_REQUEST_TIMEOUT_MS);
}
