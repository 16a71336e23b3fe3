import type { WebContents } from 'electron';

/** Runs the script in the page and in all its frames. Frames that refuse or are gone go without. */
export async function executeInAllFrames(page: WebContents, script: string): Promise<void> {
  // Asked for its frames, a page whose process is gone throws.
  if (page.isDestroyed() || page.isCrashed()) return;
  const frames = page.mainFrame.framesInSubtree;
  await Promise.allSettled(frames.map(async (frame) => frame.executeJavaScript(script)));
}
