import type { WebContents } from 'electron';
import { expect, it } from 'vitest';
import { executeInAllFrames } from './page-frames';

it('leaves a page alone whose process is gone', async () => {
  const page = {
    isDestroyed: () => false,
    isCrashed: () => true,
    get mainFrame(): never {
      throw new Error('Render frame was disposed before WebFrameMain could be accessed');
    },
  };
  await expect(executeInAllFrames(page as unknown as WebContents, '')).resolves.toBeUndefined();
});
