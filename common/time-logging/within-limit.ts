/** Lets one read race the limit. */
type Race = <Answer>(read: Promise<Answer>) => Promise<Answer>;

/**
 * Runs a check whose reads all race one timer. A read that loses fails for the check; it isn't
 * cancelled, and its late answer is ignored.
 */
export async function withinLimit<Result>(
  limitMs: number,
  check: string,
  run: (race: Race) => Promise<Result>,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    const giveUp = () => reject(new Error(`${check} timed out after ${limitMs}ms`));
    timer = setTimeout(giveUp, limitMs);
  });
  try {
    return await run((read) => Promise.race([read, limit]));
  } finally {
    clearTimeout(timer);
  }
}
