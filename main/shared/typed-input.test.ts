import type { WebContents } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { holdsTypedInput } from './typed-input';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const late = (answer: boolean, ms: number) =>
  new Promise<boolean>((resolve) => setTimeout(resolve, ms, answer));

it.each([
  ['holds something', () => Promise.resolve(true), true],
  ['holds something on a slow computer', () => late(true, 2500), true],
  ['hangs', () => late(true, 60_000), false],
  ['holds nothing', () => Promise.resolve(false), false],
  ['goes elsewhere while it is asked', () => Promise.reject(new Error('No frame')), false],
])('knows of a page that %s', async (_what, answer, holds) => {
  const page = {
    isDestroyed: () => false,
    isCrashed: () => false,
    mainFrame: { executeJavaScript: answer },
  };
  const found = holdsTypedInput(page as unknown as WebContents);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await found).toBe(holds);
});

it('waits for no page whose site has sent nothing yet', async () => {
  const mainFrame = { url: '', executeJavaScript: () => new Promise(() => undefined) };
  const page = { isDestroyed: () => false, isCrashed: () => false, mainFrame };
  expect(await holdsTypedInput(page as unknown as WebContents)).toBe(false);
});
