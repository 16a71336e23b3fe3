export type IsStale = () => boolean;

interface LatestOnlyQueueOptions {
  /** How long the queue waits for a job before it begins the next. */
  stallMs?: number;
  onError?: (error: unknown) => void;
}

interface LatestOnlyQueue {
  /** Completes when the job has ended, was skipped or no longer holds the queue. */
  run(job: (isStale: IsStale) => void | Promise<void>): Promise<void>;
}

/**
 * Runs one job at a time, in their order; one that was overtaken before its turn never runs. A job
 * that stalls goes on beside the next, so it asks `isStale` after each wait.
 */
export function createLatestOnlyQueue({
  stallMs = 60_000,
  onError = () => {},
}: LatestOnlyQueueOptions = {}): LatestOnlyQueue {
  let newest = 0;
  let last = Promise.resolve();

  return {
    run(job) {
      const own = ++newest;
      const isStale = (): boolean => own !== newest;
      const finish = async (): Promise<void> => {
        try {
          await job(isStale);
        } catch (error) {
          onError(error);
        }
      };
      last = last.then(async () => {
        if (isStale()) return;
        let stallTimer: NodeJS.Timeout | undefined;
        const stall = new Promise<void>((resolve) => {
          stallTimer = setTimeout(resolve, stallMs);
        });
        await Promise.race([finish(), stall]);
        clearTimeout(stallTimer);
      });
      return last;
    },
  };
}
