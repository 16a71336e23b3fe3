export type Ending = 'finished' | 'timed-out';

/** Waits for the work, but no longer than that. What fails fails here too. */
export async function withinTime(work: Promise<unknown>, limitMs: number): Promise<Ending> {
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<Ending>((resolve) => {
    timer = setTimeout(() => resolve('timed-out'), limitMs);
  });
  try {
    return await Promise.race([work.then((): Ending => 'finished'), limit]);
  } finally {
    clearTimeout(timer);
  }
}
