import { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { decideOnFirstAddress } from './popup-windows';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each<[string, string[], boolean, number, boolean]>([
  ['never used', [], true, 0, false],
  [
    'used for what it may show',
    ['about:blank', 'https://a.example/', 'https://b.example/'],
    true,
    1,
    true,
  ],
  ['used for something else', ['https://a.example/', 'https://b.example/'], false, 1, false],
])('an empty window that is %s', async (_name, addresses, isWanted, decisions, stays) => {
  const popup = new BrowserWindow({ show: false });
  const decide = vi.fn(() => isWanted);
  decideOnFirstAddress(popup, decide);
  for (const url of addresses) popup.webContents.emit('did-navigate', {}, url);
  await vi.advanceTimersByTimeAsync(14_999);
  expect(popup.isDestroyed()).toBe(addresses.length > 0 && !stays);
  await vi.advanceTimersByTimeAsync(1);
  expect(popup.isDestroyed()).toBe(!stays);
  expect(decide).toHaveBeenCalledTimes(decisions);
});
