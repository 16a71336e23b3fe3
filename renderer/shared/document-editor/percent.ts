/** Whole percent of a share from 0 to 1. */
export function percentOf(share: number | null): number {
  return Math.round(Math.min(Math.max(share ?? 0, 0), 1) * 100);
}
