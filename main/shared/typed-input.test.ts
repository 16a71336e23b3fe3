import type { WebContents } from 'electron';
import { expect, it } from 'vitest';
import { holdsTypedInput } from './typed-input';

it.each([
  ['holds something', () => Promise.resolve(true), true],
  ['holds nothing', () => Promise.resolve(false), false],
  ['goes elsewhere while it is asked', () => Promise.reject(new Error('No frame')), false],
])('knows of a page that %s', async (_what, answer, holds) => {
  const page = {
    isDestroyed: () => false,
    isCrashed: () => false,
    mainFrame: { executeJavaScript: answer },
  };
  expect(await holdsTypedInput(page as unknown as WebContents)).toBe(holds);
});
