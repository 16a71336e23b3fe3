interface RefreshOptions {
  refresh: () => void;
  isHidden: () => boolean;
  /** What is shown belongs to a day that has passed. */
  isStale: () => boolean;
  now?: () => number;
  /** The focus comes and goes: a refresh younger than this is young enough. */
  focusMinMs?: number;
}

/** Decides when a page that is hidden and shown again asks for news. */
export function createRefreshController(options: RefreshOptions) {
  const { refresh, isHidden, isStale, now = Date.now, focusMinMs = 60_000 } = options;
  let isOwed = false;
  let refreshedAt = -Infinity;

  function noteRefreshed(): void {
    isOwed = false;
    refreshedAt = now();
  }

  function refreshNow(): void {
    noteRefreshed();
    refresh();
  }

  return {
    /** Something changed while nobody looked. */
    markDirty(): void {
      isOwed = true;
    },
    isDirty: (): boolean => isOwed,
    noteRefreshed,
    refreshNow,

    /** The page is seen, or has the focus, again. Whether it refreshed. */
    onShown(): boolean {
      const isYoung = now() - refreshedAt < focusMinMs;
      if (isHidden() || (isYoung && !isOwed && !isStale())) return false;
      refreshNow();
      return true;
    },

    onPollTick(): boolean {
      if (isHidden()) {
        isOwed = true;
        return false;
      }
      refreshNow();
      return true;
    },
  };
}
