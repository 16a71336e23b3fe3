/**
 * The page shows itself before it reads what else it needs. Nobody waits for the first picture of a page
 * that isn't seen.
 */
export function afterFirstPicture(): Promise<void> {
  if (document.hidden) return Promise.resolve();
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}
