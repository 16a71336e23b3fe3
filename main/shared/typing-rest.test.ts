import { app, BrowserWindow, type WebContents } from 'electron';
import { EventEmitter } from 'node:events';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { followTyping, whenTypingRests } from './typing-rest';

const page = new EventEmitter();
const press = (more = {}) => page.emit('before-input-event', {}, { type: 'keyDown', ...more });
let inFront: BrowserWindow | null;

followTyping();
app.emit('web-contents-created', {}, page as WebContents);

beforeAll(() => void vi.useFakeTimers());

beforeEach(() => {
  inFront = {} as BrowserWindow;
  vi.spyOn(BrowserWindow, 'getFocusedWindow').mockImplementation(() => inFront);
});

afterEach(() => vi.restoreAllMocks());

/** What has become of it by now. */
function wait(options?: Parameters<typeof whenTypingRests>[0]) {
  const seen: { comes?: boolean } = {};
  void whenTypingRests(options).then((comes) => (seen.comes = comes));
  return seen;
}

it('waits until no key has been pressed for a second, a held one counted once', async () => {
  press();
  const seen = wait();
  await vi.advanceTimersByTimeAsync(900);
  press();
  await vi.advanceTimersByTimeAsync(900);
  press({ isAutoRepeat: true });
  press({ type: 'keyUp' });
  expect(seen.comes).toBeUndefined();
  await vi.advanceTimersByTimeAsync(100);
  expect(seen.comes).toBe(true);
  expect(await whenTypingRests()).toBe(true);
});

it('waits for the app to be in front, unless it may take that', async () => {
  inFront = null;
  const seen = wait();
  expect(await whenTypingRests({ mayTakeFront: true })).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(seen.comes).toBeUndefined();
  inFront = {} as BrowserWindow;
  app.emit('browser-window-focus', {}, inFront);
  await vi.advanceTimersByTimeAsync(0);
  expect(seen.comes).toBe(true);
});

it('shows nothing any more once the app quits', async () => {
  press();
  const typing = wait();
  inFront = null;
  const behind = wait();
  app.emit('before-quit', {});
  await vi.advanceTimersByTimeAsync(0);
  expect([typing.comes, behind.comes, await whenTypingRests()]).toEqual([false, false, false]);
});
