interface LatestOnly {
  /** Starts a run, which overtakes the earlier ones. The answer tells whether it is still the newest. */
  start(): () => boolean;
  /** Overtakes every run under way, without a new one. */
  cancel(): void;
}

/**
 * Drops answers that come too late:
 *
 *     const isLatest = loads.start();
 *     const found = await search(text);
 *     if (!isLatest()) return;
 */
export function createLatestOnly(): LatestOnly {
  let newest = 0;
  return {
    start() {
      const own = ++newest;
      return () => own === newest;
    },
    cancel() {
      newest += 1;
    },
  };
}
