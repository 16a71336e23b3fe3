import { BrowserWindow } from 'electron';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { attendOthers, followLastWindow, standAlone, whenOthersExist } from './attendants';

followLastWindow();

const open = (): BrowserWindow => new BrowserWindow({ show: false });

function attendant(): BrowserWindow {
  const window = open();
  attendOthers(window, () => window.destroy());
  return window;
}

afterEach(() => {
  for (const window of BrowserWindow.getAllWindows()) if (!window.isDestroyed()) window.destroy();
});

it('ends what only serves other windows with the last of them', async () => {
  const [first, second, notice, spare] = [open(), open(), attendant(), attendant()];
  first.destroy();
  await nextTurn();
  expect(notice.isDestroyed()).toBe(false);
  // One that was taken for a page of its own counts from then on.
  standAlone(spare);
  second.destroy();
  await nextTurn();
  expect([notice.isDestroyed(), spare.isDestroyed()]).toEqual([false, false]);
  spare.destroy();
  await nextTurn();
  expect(notice.isDestroyed()).toBe(true);
});

it('tells when there is a window that the app goes on for', async () => {
  const window = open();
  const run = vi.fn();
  attendant();
  whenOthersExist(window, run);
  attendant();
  await nextTurn();
  expect(run).not.toHaveBeenCalled();
  open();
  await nextTurn();
  expect(run).toHaveBeenCalledOnce();
});
