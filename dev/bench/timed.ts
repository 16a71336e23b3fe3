/** Runs a task and answers how long it took and the longest time that nothing else could run. */
export async function timed(
  task: () => Promise<unknown>,
): Promise<{ total: number; longest: number }> {
  const start = performance.now();
  let last = start;
  let longest = 0;
  const beat = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  await task();
  const end = performance.now();
  clearInterval(beat);
  return { total: end - start, longest: Math.max(longest, end - last) };
}
