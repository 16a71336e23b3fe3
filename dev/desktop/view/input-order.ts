/** A page that hangs must not keep the keys from the others. */
const LONGEST_MS = 500;

let queue: Promise<unknown> = Promise.resolve();

/** A key that follows a click belongs to what the click reached, however long that takes. */
export function inOrder(work: () => Promise<unknown>, longestMs = LONGEST_MS): void {
  const step = async (): Promise<void> => {
    const limit = new Promise((resolve) => setTimeout(resolve, longestMs));
    // A window that closes meanwhile hears nothing more.
    await Promise.race([work().catch(() => undefined), limit]);
  };
  queue = queue.then(step);
}
