/**
 * The page shows itself before it reads what else it needs. A picture is seen a frame after it was drawn.
 * Nobody waits for the first one of a page that isn't seen.
 */
export function afterFirstPicture(): Promise<void> {
  if (document.hidden) return Promise.resolve();
  return new Promise((resolve) =>
    requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve))),
  );
}
