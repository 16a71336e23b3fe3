const DAY = 86_400_000;

/** How much is kept to guess projects from. */
export const LIMITS = {
  visitMaxAgeMs: 30 * DAY,
  visitMaxCount: 5000,
  /** A page that stays in front longer counts no more than this. */
  visitSegmentCapMs: 4 * 3_600_000,
  memoryPerAccount: 300,
  memoryTotal: 1500,
  memoryKeysPerEntry: 10,
} as const;
