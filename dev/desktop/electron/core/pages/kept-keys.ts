import type { WebContents } from './web-contents';

const world = 'kept-keys';

/** Runs inside a frame, so it may use nothing from outside itself. */
function noteKey(): void {
  const scope = globalThis as unknown as { pressedKey?: Event };
  delete scope.pressedKey;
  const note = (event: Event): void => void (scope.pressedKey = event);
  addEventListener('keydown', note, { once: true, capture: true });
}

/**
 * Waits beside the page for the next key. Answers the question whether the page kept it to itself;
 * the focus may lie in any of its frames.
 */
export async function expectKey(page: WebContents): Promise<() => Promise<boolean>> {
  const ask = (code: string): Promise<unknown[]> =>
    Promise.all(
      page.mainFrame.framesInSubtree.map((frame) =>
        // A frame that went away keeps nothing.
        frame.executeInWorld(world, code).catch(() => false),
      ),
    );
  await ask(`(${String(noteKey)})()`);
  return async () => (await ask('!!globalThis.pressedKey?.defaultPrevented')).includes(true);
}
