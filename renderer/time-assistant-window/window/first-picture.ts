/** A page that is hidden in the meantime draws none. */
const LONGEST_WAIT_MS = 200;

/**
 * The page shows itself before it reads what else it needs. Nobody waits for the first picture of a page
 * that isn't seen.
 */
export function afterFirstPicture(): Promise<void> {
  if (document.hidden) return Promise.resolve();
  return new Promise((resolve) => {
    const seen = new PerformanceObserver(() => {
      seen.disconnect();
      resolve();
    });
    seen.observe({ type: 'paint', buffered: true });
    setTimeout(resolve, LONGEST_WAIT_MS);
  });
}
