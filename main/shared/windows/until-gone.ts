import type { WebContents } from 'electron';
import { withinTime, type Ending } from '../time-limit';

/** Waits for the end of these pages, but no longer than that. */
export function untilGone(pages: readonly WebContents[], limitMs: number): Promise<Ending> {
  const endings = pages
    .filter((page) => !page.isDestroyed())
    .map((page) => new Promise<void>((resolve) => page.once('destroyed', resolve)));
  return withinTime(Promise.all(endings), limitMs);
}
